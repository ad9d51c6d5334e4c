#include "ledger/books/objects.h"

#include "blocks/ObjTypeCheckBlock.h"
#include "database/records/records.h"
#include "messages/Ledger.h"
#include "registers/ObjectVc.h"

#include <algorithm>
#include <map>
#include <span>

namespace {

using Objects = std::vector<Str<20>>;

bool Has(const Objects &objects, const Str<20> &code) { return std::ranges::count(objects, code) > 0; }

// Adds the object unless the list has it. False, without any change, if the list has no room for it.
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

Str<5> TypeOf(std::string_view object) { return Find<ObjectVc>(object)->OTCode; }

// Combines lists of objects (such as cost centres). Leaves out an object if an earlier list has one of the same type.
class Gathered {
public:
  void add(std::string_view list) {
    const std::size_t closer = objects_.size();
    for (const auto &object : ObjectsIn(list)) addBeside(closer, object);
    // If a project belongs to a department, the department is added, too.
    for (std::size_t i = closer; i < objects_.size(); i++)
      for (const auto &companion : ObjectsIn(Find<ObjectVc>(objects_[i])->Objects))
        if (!addBeside(objects_.size(), companion)) break;
  }
  const Objects &objects() const { return objects_; }

private:
  // Adds the object, unless objects_[0] to objects_[first - 1] have one of its type. Returns false if the list is full.
  bool addBeside(std::size_t first, const Str<20> &object) {
    const Str<5> type = TypeOf(object);
    if (!type.empty() && std::ranges::count(std::span(types_).first(first), type)) return true;
    const bool hasRoom = AddOnce(objects_, object);
    types_.resize(objects_.size(), type);
    return hasRoom;
  }

  Objects objects_;
  std::vector<Str<5>> types_; // of each object
};

using ByType = std::map<std::string, Str<20>, std::less<>>;

// Whether `types` has all types of objects that the settings demand on the account, such as a department. If not, shows
// a message.
bool HasRequiredTypes(std::string_view account, const ByType &types) {
  for (const auto &rule : SettingsRows<ObjTypeCheckBlock>())
    if (CodeInSelection(account, rule.Accounts) && !types.contains(rule.OTCode.view())) {
      ShowErrorMessage(msg::AccountNeedsObjectType, rule.OTCode);
      return false;
    }
  return true;
}

// A list can have only one object of each type, such as one department. Adds `object` to `types`. If its type is there
// already, shows a message and returns false.
bool AddByType(ByType &types, const Str<5> &type, const Str<20> &object, const Bringer &from) {
  if (type.empty()) return true;
  const auto [other, isFirst] = types.emplace(type.str(), object);
  if (isFirst) return true;
  const std::string both = other->second.str() + "," + object.str();
  const bool isBrought = from.objectsOf && MatchObjectList(both, from.objectsOf(from.code));
  ShowErrorMessage(msg::ObjectsOfSameType, isBrought ? " (" + std::string(from.code) + ": " + both + ")" : "");
  return false;
}

bool HasObjectLike(std::string_view list, std::string_view object) {
  const Str<5> type = TypeOf(object);
  return std::ranges::any_of(
      ObjectsIn(list), [&](const auto &other) { return other == object || (!type.empty() && TypeOf(other) == type); });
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
  Gathered gathered;
  for (const std::string_view list : lists) gathered.add(list);
  return SortedList(gathered.objects());
}

ObjectList WithTypedObjects(std::string_view brought, const Objects &typed) {
  str255 list(brought);
  for (const auto &object : typed)
    if (!HasObjectLike(brought, object)) PStrAppendItem(list, object, ObjectList::capacity);
  return ObjectList(list);
}

bool HasClosedObject(std::string_view list) {
  return std::ranges::any_of(ObjectsIn(ExpandObjectList(list)),
                             [](const auto &object) { return Find<ObjectVc>(object)->Closed != 0; });
}

bool DemandsObjects(std::string_view account) {
  return std::ranges::any_of(SettingsRows<ObjTypeCheckBlock>(),
                             [&](const ObjTypeCheckBlock &rule) { return CodeInSelection(account, rule.Accounts); });
}

bool HasRequiredObjects(std::string_view account, std::string_view list) {
  ByType types;
  for (const auto &code : ObjectsIn(list)) types.emplace(TypeOf(code).str(), code);
  return HasRequiredTypes(account, types);
}

ObjectList CommonObjects(const std::vector<ObjectList> &lists) {
  Objects common = lists.empty() ? Objects() : ObjectsIn(lists.front());
  std::erase_if(common, [&](const auto &object) {
    return !std::ranges::all_of(lists, [&](const auto &list) { return MatchObjectList(object, list); });
  });
  return SortedList(std::move(common));
}

ObjectList DemandedObjects(std::string_view account, std::string_view list) {
  Objects demanded = list.empty() ? Objects() : ObjectsIn(list);
  std::erase_if(demanded, [&](const auto &object) {
    return std::ranges::none_of(SettingsRows<ObjTypeCheckBlock>(), [&](const ObjTypeCheckBlock &rule) {
      return CodeInSelection(account, rule.Accounts) && rule.OTCode == TypeOf(object);
    });
  });
  return SortedList(std::move(demanded));
}

bool CheckObjectTypes(std::string_view list, const Bringer &from) {
  ByType types;
  return std::ranges::all_of(ObjectsIn(list),
                             [&](const auto &object) { return AddByType(types, TypeOf(object), object, from); });
}

bool CheckObjectList(std::string_view account, std::string_view list, const Bringer &from) {
  str255 unknown;
  ByType types;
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
    if (!AddByType(types, object->OTCode, code, from)) return false;
  }
  if (unknown.empty()) return HasRequiredTypes(account, types);
  ShowErrorMessage(msg::UnknownObjects, unknown);
  return false;
}
