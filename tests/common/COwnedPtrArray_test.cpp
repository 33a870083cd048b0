#include "common/COwnedPtrArray.h"
#include <gtest/gtest.h>
#include <numeric>
#include <random>
#include <string>
#include <vector>
#include "api/ApiObject.h"

namespace {
struct Counted {
    static inline int alive = 0;
    Counted() { ++alive; }
    ~Counted() { --alive; }
};

class ApiCounted {
public:
    static inline int alive = 0;
    ApiCounted() { ++alive; }
    virtual void* ScalarDeletingDestructor(unsigned nFlags) { return DestroyApiObject(this, nFlags); }
    ~ApiCounted() { --alive; }
};

std::vector<int> Values(const COwnedPtrArray<int>& array) {
    std::vector<int> values;
    for (LONG i = 0; i < array.GetCount(); ++i) values.push_back(array[i] ? *array[i] : -1);
    return values;
}

void Fill(COwnedPtrArray<int>& array, int nCount) {
    for (int i = 0; i < nCount; ++i) array.InsertElementAt(new int(i));
}
}

TEST(OwnedPtrArray, InsertingKeepsTheOrderAndClipsTheIndex) {
    COwnedPtrArray<int> array;
    Fill(array, 2);
    EXPECT_EQ(array.InsertAt(3, 1, 1, false, false), nullptr);
    EXPECT_EQ(Values(array), (std::vector{0, -1, -1, -1, 1}));
    *array.InsertAt(1, 1, 99, true, true) = 7;
    *array.InsertAt(-4, 1, -5, true, true) = 8;
    EXPECT_EQ(Values(array), (std::vector{0, -1, -1, -1, 1, 7, 8}));
    int notTaken = 0;
    EXPECT_EQ(array.InsertElementAt(&notTaken, 0), 0);
    EXPECT_EQ(array.GetCount(), 7);
}

TEST(OwnedPtrArray, CountsTheElementsBehindAnEntry) {
    COwnedPtrArray<BYTE> array;
    BYTE* pRecord = array.InsertAt(1, 40, -1, true, true);
    EXPECT_TRUE(std::all_of(pRecord, pRecord + 40, [](BYTE b) { return b == 0; }));
    array.InsertAt(1, 1, -1, true, false);
    array.InsertAt(1, 1, -1, false, false);
    EXPECT_EQ(array.GetElementCount(0), 40);
    EXPECT_EQ(array.GetElementCount(1), 1);
    EXPECT_EQ(array.GetElementCount(2), 0);
    EXPECT_EQ(array.GetElementCount(3), 0);
    EXPECT_EQ(array.GetElementCount(-1), 0);
}

TEST(OwnedPtrArray, MovingShiftsThoseBetween) {
    COwnedPtrArray<int> array;
    Fill(array, 5);
    EXPECT_TRUE(array.Move(0, 3));
    EXPECT_EQ(Values(array), (std::vector{3, 0, 1, 2, 4}));
    EXPECT_TRUE(array.Move(3, 0));
    EXPECT_EQ(Values(array), (std::vector{0, 1, 2, 3, 4}));
    for (auto [to, from] : {std::pair{0, 5}, {-1, 0}, {2, 2}}) EXPECT_FALSE(array.Move(to, from));
    array.Swap(1, 4);
    array.Swap(1, 5);
    EXPECT_EQ(Values(array), (std::vector{0, 4, 2, 3, 1}));
}

TEST(OwnedPtrArray, RemovingClipsItsRange) {
    COwnedPtrArray<int> array;
    Fill(array, 6);
    EXPECT_EQ(array.RemoveAt(7), -1);
    EXPECT_EQ(array.RemoveAt(2, 2), 4);
    EXPECT_EQ(array.RemoveAt(-1), 3);
    EXPECT_EQ(Values(array), (std::vector{0, 1, 4}));
    EXPECT_EQ(array.RemoveAt(1, 100), 1);
    EXPECT_EQ(array.RemoveAt(0), 0);
    EXPECT_FALSE(array.Remove(nullptr));
}

TEST(OwnedPtrArray, AgreesWithAVectorUnderRandomEdits) {
    std::mt19937 random(1);
    COwnedPtrArray<int> array;
    std::vector<int> expected;
    for (int step = 0; step < 3000; ++step) {
        const int index = static_cast<int>(random() % (expected.size() + 1));
        const bool grows = expected.size() < 30 || (step / 300) % 2 == 0;
        if (random() % 3 != 0 ? grows : !grows) {
            array.InsertElementAt(new int(step), 1, index);
            expected.insert(expected.begin() + index, step);
        } else if (index < static_cast<int>(expected.size())) {
            EXPECT_TRUE(array.Remove(array[index]));
            expected.erase(expected.begin() + index);
        }
        ASSERT_EQ(Values(array), expected);
    }
}

template<class T>
class ElementsOf : public testing::Test {};
using ElementTypes = testing::Types<Counted, ApiCounted>;
TYPED_TEST_SUITE(ElementsOf, ElementTypes);

TYPED_TEST(ElementsOf, AnArrayDieWithItOnlyWhenItOwnsThem) {
    TypeParam guest;
    {
        COwnedPtrArray<TypeParam> owning, lending;
        owning.InsertAt(5, 1, 0, true, false);
        lending.SetOwnsElements(false);
        lending.InsertElementAt(&guest);
        EXPECT_EQ(TypeParam::alive, 6);
        owning.RemoveAt(0, 2);
        EXPECT_EQ(TypeParam::alive, 4);
    }
    EXPECT_EQ(TypeParam::alive, 1);
}

TEST(OwnedPtrArray, ObjectsThatDeleteThemselvesComeSingly) {
    COwnedPtrArray<ApiCounted> array;
    EXPECT_EQ(array.InsertAt(1, 2, 0, true, false), nullptr);
    EXPECT_EQ(array.GetCount(), 0);
}

TEST(OwnedPtrArray, AnElementThatCannotBeMadeLeavesTheArrayAsItWas) {
    struct Stubborn : Counted {
        Stubborn() {
            if (alive == 4) throw std::bad_alloc();
        }
    };
    COwnedPtrArray<Stubborn> array;
    Stubborn* pFirst = array.InsertAt(1, 1, 0, true, false);
    EXPECT_EQ(array.InsertAt(5, 1, 0, true, false), nullptr);
    EXPECT_EQ(array.GetCount(), 1);
    EXPECT_EQ(array[0], pFirst);
    EXPECT_EQ(Counted::alive, 1);
}
