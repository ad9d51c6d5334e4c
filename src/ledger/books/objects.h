// Objects are what amounts belong to beside their account: cost centres, projects, departments. A row names any number of
// them in a list, `DEP1,P17`. Full stops part them too where people type them.
#pragma once

#include "core/text.h"

#include <initializer_list>
#include <vector>

using ObjectList = Str<60>;

std::vector<Str<20>> ObjectsIn(std::string_view list);                // each once, in their order
bool MatchObjectList(std::string_view wanted, std::string_view list); // all that are wanted are in the list
ObjectList SortObjectList(std::string_view list);

// The objects of the lists, each once, with those that they always bring along, sorted. Whatever is stored in a row
// went through this. An amount belongs to one object of a type, so the closest list comes first: of two of a type its own
// counts, and what is named in a list counts before what that brings along.
//
//   row.Objects = CombineObjects({row.Objects, item->Objects, invoice.Objects});
ObjectList CombineObjects(std::initializer_list<std::string_view> lists);
inline ObjectList ExpandObjectList(std::string_view list) { return CombineObjects({list}); }

// What a customer or item brings, and of the objects that were typed those that may stand beside it. Of a type that both have,
// what is brought counts: nothing is sold in two areas.
ObjectList WithTypedObjects(std::string_view brought, const std::vector<Str<20>> &typed);

// Also one that others bring along. No row may name it, but a person keeps it.
bool HasClosedObject(std::string_view list);

// What the rows of a document agree on, for what is booked about all of them.
ObjectList CommonObjects(const std::vector<ObjectList> &lists);
// Those of a type that the settings demand on the account.
ObjectList DemandedObjects(std::string_view account, std::string_view list);

// ---- checks -----------------------------------------------------------------------------------------------------------
// They tell the user what is wrong. Only two objects of a type in the same list are refused: between lists the closer one
// counts, so each is looked at by itself.

// Who has brought the list, such as BroughtBy<CustVc>(order.CustCode): nobody may have typed it, so a refusal names him.
struct Bringer {
  std::string_view code;
  ObjectList (*objectsOf)(std::string_view code); // asked only for a refusal
};

// Whether a row on the account may have the objects.
bool CheckObjectList(std::string_view account, std::string_view list, const Bringer &from = {});
// Only whether no two of them are of one type.
bool CheckObjectTypes(std::string_view list, const Bringer &from = {});

// Whether the settings demand any on the account. Whoever would have to gather them asks that first.
bool DemandsObjects(std::string_view account);
// Only whether those are among them that the settings demand on the account.
bool HasRequiredObjects(std::string_view account, std::string_view list);
