// Life and death of the objects that modules hand to each other: each is destroyed by the module that made it,
// through its own table of functions.
#pragma once
#include <memory>
#include <new>
#include "platform/types.h"

// The body of every ScalarDeletingDestructor: bit 0 of the flags also gives the memory back.
template<class T>
void* DestroyApiObject(T* pObject, unsigned nFlags) {
    pObject->~T();
    if (nFlags & 1) ::operator delete(pObject);
    return pObject;
}

struct ApiDelete {
    template<class T>
    void operator()(T* pObject) const {
        if (pObject) pObject->ScalarDeletingDestructor(1);
    }
};

template<class T>
using ApiPtr = std::unique_ptr<T, ApiDelete>;
