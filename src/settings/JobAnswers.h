// What a person was asked for one document, and answered: for that document's own tickets, and for the user's stored lists when it may
// be printed (lists/JobLists.h). These begin with what the job needs that is rendered next.
#pragma once
#include <mutex>
#include <string>
#include <tuple>
#include <utility>
#include "api/CCursorList.h"
#include "api/StoredNodes.h"

class JobAnswers {
public:
    template<class Node, class Add>
    void Keep(Add add) {   // in place of a former answer of this kind
        const std::lock_guard lock(m_csLists);
        auto& list = std::get<CCursorList<Node>>(m_lists);
        list.RemoveAll();
        add(list);
    }
    template<class Node>
    bool Has() const {
        return Look<Node>([](const auto& list) { return !list.IsEmpty(); });
    }
    template<class Node, class Read>
    bool Look(Read read) const {   // read(list), whose head is the answer; false without one
        const std::lock_guard lock(m_csLists);
        return read(std::get<CCursorList<Node>>(m_lists));
    }
    void KeepFile(std::u16string path) {
        const std::lock_guard lock(m_csLists);
        m_file = std::move(path);
    }
    std::u16string GetFile() const {   // empty: the document has none
        const std::lock_guard lock(m_csLists);
        return m_file;
    }
    void Forget() {
        const std::lock_guard lock(m_csLists);
        m_file.clear();
        std::apply([](auto&... lists) { (lists.RemoveAll(), ...); }, m_lists);
    }

private:
    mutable std::mutex m_csLists;   // tickets may be made in another thread
    std::tuple<CCursorList<JobAccountingIDNode>, CCursorList<UserLoginNode>, CCursorList<JobEmailNode>, CCursorList<PrivatePrintNode>,
               CCursorList<JobStorageNode>, CCursorList<UserBoxNode>>
        m_lists;
    std::u16string m_file;   // that the document is saved to
};
