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

// Combines the lists into one, sorted and without repetitions. Also adds the objects that a listed object always brings
// along (ObjectVc::Objects). Every list that is stored in a row is made like this.
// An amount has only one object of each type. So put the list with the highest priority first: an object is left out if
// an earlier list has one of the same type. Listed objects have priority over those that they bring along.
//
//   row.Objects = CombineObjects({row.Objects, item->Objects, invoice.Objects});
ObjectList CombineObjects(std::initializer_list<std::string_view> lists);
inline ObjectList ExpandObjectList(std::string_view list) { return CombineObjects({list}); }

// The objects of a customer or item (`brought`) together with those that the user has typed. If both have an object of
// the same type, the typed one is left out, as an amount has only one object of each type.
ObjectList WithTypedObjects(std::string_view brought, const std::vector<Str<20>> &typed);

// Whether an object of the list is closed, or an object that it brings along. New rows must not have closed objects,
// but the record of a salesperson may still have them.
bool HasClosedObject(std::string_view list);

// The objects that all lists have. They are used for amounts that are posted for all rows of a document together.
ObjectList CommonObjects(const std::vector<ObjectList> &lists);
// Only those objects of the list that have a type which the settings demand on the account.
ObjectList DemandedObjects(std::string_view account, std::string_view list);

// ---- checks -----------------------------------------------------------------------------------------------------------
// They show a message before they return false. Two objects of the same type are refused only within one list. Between
// two lists the one with priority is used, so each list is checked by itself.

// The record from which the objects were taken, such as BroughtBy<CustVc>(order.CustCode). The user may not have typed
// them, so a message names this record.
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
