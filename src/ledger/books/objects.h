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

// Joins lists of objects, such as departments and projects, into a sorted list. If two lists have a department, only
// that of the earlier list is used. If a project belongs to a department, the department is added.
//
//   row.Objects = CombineObjects({row.Objects, item->Objects, invoice.Objects});
ObjectList CombineObjects(std::initializer_list<std::string_view> lists);
// If the list has a project that belongs to a department, adds the department.
inline ObjectList ExpandObjectList(std::string_view list) { return CombineObjects({list}); }

// Joins the cost centres and projects of a customer or item (`brought`) with those that the user has typed. Leaves out
// a typed project if `brought` has one.
ObjectList WithTypedObjects(std::string_view brought, const std::vector<Str<20>> &typed);

// Whether a project, department or other object of the list is closed. A project also counts as closed if its
// department is. New rows must not have closed objects: call this before you copy objects from a customer or
// salesperson into a new row.
bool HasClosedObject(std::string_view list);

// Returns what the lists have in common: `DEP1,P17` and `DEP1,P18` give `DEP1`.
ObjectList CommonObjects(const std::vector<ObjectList> &lists);
// Returns what the account requires of the list: if it only requires a department, `DEP1,P17` gives `DEP1`.
ObjectList DemandedObjects(std::string_view account, std::string_view list);

// ---- checks -----------------------------------------------------------------------------------------------------------

// The customer or item from which objects (such as cost centres) were copied. Messages about wrong objects name it.
struct Bringer {
  std::string_view code;
  ObjectList (*objectsOf)(std::string_view code);
};

// Whether a row on the account may have these objects (such as cost centres). If not, shows a message.
bool CheckObjectList(std::string_view account, std::string_view list, const Bringer &from = {});
// Whether no two objects in the list have the same type, such as two departments. If they do, shows a message. Call
// this before CombineObjects(), as the mistake may not be visible afterwards.
bool CheckObjectTypes(std::string_view list, const Bringer &from = {});

// Whether the settings demand any objects on the account. If not, the caller need not collect them.
bool DemandsObjects(std::string_view account);
// Whether the list has all objects that the settings demand on the account, such as a department. If not, shows a
// message.
bool HasRequiredObjects(std::string_view account, std::string_view list);
