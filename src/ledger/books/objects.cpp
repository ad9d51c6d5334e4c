#include "ledger/books/objects.h"

#include "blocks/ObjTypeCheckBlock.h"
#include "database/records/records.h"
#include "messages/Ledger.h"
#include "registers/ObjectVc.h"

#include <algorithm>

namespace {

using Objects = std::vector<Str<20>>;

bool Has(const Objects &objects, const Str<20> &code) { return std::ranges::count(objects, code) > 0; }

// False, and no change, when a list has no room for it.
bool AddOnce(Objects &objects, const Str<20> &object) {
  if (Has(objects, object)) return true;
  std::size_t length = object.size();
  for (const auto &other : objects) length += other.size() + 1;
  if (length > ObjectList::capacity) return false;
  objects.push_back(object);
  return true;
}

ObjectList SortedList(Objects objects) {
  std::ranges::sort(objects, {}, [](const auto &object) { return object.view(); });
  str255 list;
  for (const auto &object : objects) PStrAppendItem(list, object, ObjectList::capacity);
  return ObjectList(list);
}

// The settings may demand an object of a certain type on some accounts.
bool HasRequiredTypes(std::string_view account, const std::vector<Str<5>> &types) {
  for (const auto &rule : SettingsRows<ObjTypeCheckBlock>())
    if (CodeInSelection(account, rule.Accounts) && !std::ranges::count(types, rule.OTCode)) {
      ShowErrorMessage(msg::AccountNeedsObjectType, rule.OTCode);
      return false;
    }
  return true;
}

bool HasObjectLike(std::string_view list, std::string_view object) {
  const Str<5> type = Find<ObjectVc>(object)->OTCode;
  return std::ranges::any_of(ObjectsIn(list), [&](const auto &other) {
    return other == object || (!type.empty() && Find<ObjectVc>(other)->OTCode == type);
  });
}

ObjectList AddBeside(str255 list, std::string_view brought, const Objects &typed) {
  for (const auto &object : typed)
    if (!HasObjectLike(brought, object)) PStrAppendItem(list, object, ObjectList::capacity);
  return ObjectList(list);
}

} // namespace

Objects ObjectsIn(std::string_view list) {
  Objects objects;
  for (TextReader reader(list); !reader.atEnd();) AddOnce(objects, reader.listItem());
  std::erase(objects, "");
  return objects;
}

bool MatchObjectList(std::string_view wanted, std::string_view list) {
  if (wanted.empty()) return true;
  const Objects all = ObjectsIn(wanted), objects = ObjectsIn(list);
  return !all.empty() && std::ranges::all_of(all, [&](const auto &object) { return Has(objects, object); });
}

ObjectList SortObjectList(std::string_view list) { return SortedList(ObjectsIn(list)); }

ObjectList CombineObjects(std::initializer_list<std::string_view> lists) {
  Objects objects;
  for (const std::string_view list : lists)
    for (const auto &object : ObjectsIn(list)) AddOnce(objects, object);
  for (std::size_t i = 0; i < objects.size(); i++) // companions may bring others along
    if (const auto found = Find<ObjectVc>(objects[i]))
      for (const auto &companion : ObjectsIn(found->Objects))
        if (!AddOnce(objects, companion)) break;
  return SortedList(std::move(objects));
}

ObjectList ObjectsBeside(std::string_view brought, const Objects &typed) { return AddBeside({}, brought, typed); }

ObjectList WithTypedObjects(std::string_view brought, const Objects &typed) {
  return AddBeside(str255(brought), brought, typed);
}

bool HasRequiredObjects(std::string_view account, std::initializer_list<std::string_view> lists) {
  std::vector<Str<5>> types;
  for (const auto &code : ObjectsIn(CombineObjects(lists))) types.push_back(Find<ObjectVc>(code)->OTCode);
  return HasRequiredTypes(account, types);
}

bool CheckObjectList(std::string_view account, std::string_view list) {
  str255 unknown;
  std::vector<Str<5>> types;
  for (const auto &code : ObjectsIn(list)) {
    const auto object = Find<ObjectVc>(code);
    if (!object) {
      PStrAppendItem(unknown, code, unknown.capacity);
      continue;
    }
    if (object->Closed) {
      ShowErrorMessage(msg::ClosedAccountOrObject, code);
      return false;
    }
    if (object->OTCode.empty()) continue;
    if (std::ranges::count(types, object->OTCode)) {
      ShowLangMessage(msg::ObjectsOfSameType);
      return false;
    }
    types.push_back(object->OTCode);
  }
  if (unknown.empty()) return HasRequiredTypes(account, types);
  ShowErrorMessage(msg::UnknownObjects, unknown);
  return false;
}
