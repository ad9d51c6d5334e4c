// Objects say what an amount belongs to besides its account: cost centres, projects, departments. A row has any number
// of them in a list, `DEP1,P17`. Users may also type full stops between them.
#pragma once

#include "core/text.h"

#include <initializer_list>
#include <vector>

using ObjectList = Str<60>;

std::vector<Str<20>> ObjectsIn(std::string_view list);                // each object once, in the order of the list
bool MatchObjectList(std::string_view wanted, std::string_view list); // whether `list` has all of `wanted`
ObjectList SortObjectList(std::string_view list);

// Combines the lists into one, sorted and without repetitions. Rows store only lists that were combined in this way. If
// a project belongs to a department (ObjectVc::Objects), the department is added to the list, too.
// An amount has only one object of each type. So put the list with the highest priority first: an object is left out if
// an earlier list has one of the same type.
//
//   row.Objects = CombineObjects({row.Objects, item->Objects, invoice.Objects});
ObjectList CombineObjects(std::initializer_list<std::string_view> lists);
inline ObjectList ExpandObjectList(std::string_view list) { return CombineObjects({list}); }

// The objects of a customer or item (`brought`), and after them those that the user has typed. A typed object is left
// out if `brought` has one of the same type, as an amount has only one object of each type.
ObjectList WithTypedObjects(std::string_view brought, const std::vector<Str<20>> &typed);

// Whether the list has a closed object. Objects that CombineObjects would add to the list are checked, too. Call this
// before you copy objects from a customer or salesperson into a new row: a new row must not have closed objects.
bool HasClosedObject(std::string_view list);

// The objects that are in every one of the lists. Used for amounts that are posted for all rows of a document together.
ObjectList CommonObjects(const std::vector<ObjectList> &lists);
// The settings can demand an object of some type on an account, for example a department. Returns only those objects of
// the list that have such a type.
ObjectList DemandedObjects(std::string_view account, std::string_view list);

// ---- checks -----------------------------------------------------------------------------------------------------------
// These functions show a message before they return false. Call them for each list by itself, before lists are
// combined: two objects of the same type are an error only within one list.

// The record from which the objects were copied, such as BroughtBy<CustVc>(order.CustCode). Messages about the objects
// name this record, as the user may not have typed them.
struct Bringer {
  std::string_view code;
  ObjectList (*objectsOf)(std::string_view code); // only called when the list is refused
};

// Whether a row on the account may have these objects.
bool CheckObjectList(std::string_view account, std::string_view list, const Bringer &from = {});
// Checks only that no two objects are of the same type.
bool CheckObjectTypes(std::string_view list, const Bringer &from = {});

// Whether the settings demand any objects on the account. If not, the caller need not collect them.
bool DemandsObjects(std::string_view account);
// Checks only that the list has all objects that the settings demand on the account.
bool HasRequiredObjects(std::string_view account, std::string_view list);
