// After a program update, stored records may lack new fields. This adds them.
//
// First, the new layouts (positions and sizes of the fields) are stored in the file. Then every record with an older
// layout is written again. After every few megabytes there is a commit, so the work can stop at any point, and the next
// start of the program goes on with the rest. At the end, new and changed keys are filled.
#include "database/engine/widening.h"

#include "core/services.h"
#include "database/engine/chains.h"
#include "database/engine/entries.h"
#include "database/engine/holds.h"
#include "database/engine/indexes.h"
#include "database/engine/sectors.h"
#include "database/engine/segments.h"
#include "database/engine/storedlayouts.h"

#include <algorithm>
#include <set>
#include <utility>

std::int64_t widenedInHold = 4 << 20;

namespace {

using Progress = std::function<bool(std::int32_t done, std::int32_t all)>;

struct NewKey {
  const RecordDesc *record;
  const KeyDesc *key;
};

const KeyLayout *FindKey(const Layout &layout, std::string_view name) {
  const auto key = std::ranges::find(layout.keys, name, &KeyLayout::name);
  return key == layout.keys.end() ? nullptr : &*key;
}

// While an object of this class exists, records are stored with the number of this company.
class OfCompany {
public:
  explicit OfCompany(std::int16_t number) : before_(std::exchange(compnr, number)) {}
  ~OfCompany() { compnr = before_; }
  OfCompany(const OfCompany &) = delete;

private:
  const std::int16_t before_;
};

class Widening {
public:
  // Reads the list of layouts in the file. Returns false if it has an error.
  bool read() {
    const std::int32_t size = D4BlockSize(LayoutsBlock);
    if (!size && D4Damaged()) Damaged("The file does not tell how its records lie");
    std::string text(size, '\0');
    D4BlockRead(LayoutsBlock, text.data(), size);
    auto stored = size ? StoredLayouts::read(text) : StoredLayouts{.order = OrderOfLetters(), .all = {}};
    if (!stored) return false;
    layouts_ = std::move(*stored);
    text_ = std::move(text);
    // An old file has records, but no list of layouts yet.
    if (!size && Header().lastSeqnr > 0) layouts_ = StoredLayouts::first();
    return true;
  }

  // Finds out what has to be converted. Returns false if the stored fields do not fit those of this program.
  bool plan() {
    isReordered_ = std::exchange(layouts_.order, OrderOfLetters()) != OrderOfLetters();
    return std::ranges::all_of(AllLayouts(TheLanguage()), [this](const Layout &now) { return follow(now); }) &&
           dropUnknown();
  }

  bool canFollow(const Layout &now) {
    const StoredLayout *const stored = layouts_.newest(now.isBlock, now.number);
    return !stored || stored->layout == now || HasPlacesOf(now, stored->layout);
  }

  std::set<std::string> withoutDescription() const {
    std::set<std::string> names;
    for (const StoredLayout &stored : layouts_.all)
      if (!IsDescribed(stored.layout) && HasStored(stored.layout)) names.insert(stored.layout.name);
    return names;
  }
  bool hasStored(const Layout &asked) {
    const StoredLayout *const stored = layouts_.newest(asked.isBlock, asked.number);
    return stored && HasStored(stored->layout);
  }

  // Converts the stored records and fills the new keys. Returns false if the user or a full disk has stopped this.
  bool run(const Progress &progress) {
    const bool hasWork = layouts_.unfinished() || !newKeys_.empty();
    if (!hasWork && layouts_.text() == text_) return true;
    if (D4Damaged()) return !hasWork; // nothing may be written to a damaged file
    if (!Change([this] { begin(); })) return false;
    if (!hasWork) return true;
    const int works = layouts_.unfinished() + !newKeys_.empty();
    int work = 0;
    const Progress ofAll = [&](std::int32_t done, std::int32_t all) {
      return progress(done / works + all / works * work, all);
    };
    if (layouts_.unfinished() && !ForEachVersion(ofAll, [this](auto &&...version) { return widen(version...); }))
      return false;
    work = works - 1;
    if (!newKeys_.empty() && !ForEachVersion(ofAll, [this](auto &&...version) { return enter(version...); }))
      return false;
    return Change([this] { finish(); });
  }

private:
  bool follow(const Layout &now) {
    StoredLayout *const stored = layouts_.newest(now.isBlock, now.number);
    if (!stored) {
      layouts_.all.push_back({now});
      return true;
    }
    if (!canFollow(now)) return false;
    if (stored->layout == now && !isReordered_) return true;
    if (stored->layout.inKeys) inKeys_.push_back({stored->layout, now});
    Layout next = now;
    next.keys = followKeys(now, stored->layout);
    if (stored->layout.inKeys || (now.fixed == stored->layout.fixed && now.rows == stored->layout.rows))
      stored->layout = std::move(next);
    else
      layouts_.all.push_back({std::move(next), Header().lastSeqnr});
    return true;
  }

  // Returns the register's list of keys for the file. It includes keys that this program no longer has: their indexes
  // stay in the file, but are emptied.
  std::vector<KeyLayout> followKeys(const Layout &now, const Layout &stored) {
    std::vector<KeyLayout> keys;
    const bool hasRecords = HasRecords(stored);
    for (KeyLayout key : now.keys) {
      const KeyLayout *const before = FindKey(stored, key.name);
      if (isReordered_ || now.name != stored.name || !before || !(*before == key) || now.inKeys != stored.inKeys) {
        const RecordDesc &record = DescribeRecord(now.number);
        outdated_.push_back(
            {now.name + ':' + key.name, before ? before->length : key.length, record.findKey(key.name)});
        key.isWhole = !hasRecords;
        if (hasRecords) newKeys_.push_back({&record, record.findKey(key.name)});
      }
      keys.push_back(std::move(key));
    }
    for (KeyLayout key : stored.keys) {
      if (now.name == stored.name && FindKey(now, key.name)) continue;
      if (key.isWhole) outdated_.push_back({stored.name + ':' + key.name, key.length});
      key.isWhole = false;
      if (now.name == stored.name) keys.push_back(std::move(key));
    }
    return keys;
  }

  // Whether the register has records: looks for entries in its indexes. If all of its indexes are still being built,
  // assumes that there are records.
  static bool HasRecords(const Layout &layout) {
    return std::ranges::none_of(layout.keys, &KeyLayout::isWhole) ||
           std::ranges::any_of(layout.keys, [&](const KeyLayout &key) {
             return key.isWhole && CountInIndex(layout.name + ':' + key.name, key.length) > 0;
           });
  }

  static bool HasStored(const Layout &layout) {
    return layout.isBlock ? D4BlockSize(layout.number) > 0 : HasRecords(layout);
  }
  static bool IsDescribed(const Layout &layout) {
    return layout.isBlock ? FindBlockDesc(layout.number) != nullptr : DescribeRecord(layout.number).size > 0;
  }

  // Forgets registers and settings that this program does not know. Returns false if one of them has data, which must
  // not be lost.
  bool dropUnknown() {
    // Keeps the registers and settings that a user's script has added. IsDescribed() does not find them yet, as scripts
    // run only after the file has been opened.
    const auto isKnown = [](const Layout &layout) { return layout.ofScript || IsDescribed(layout); };
    std::erase_if(layouts_.all,
                  [&](const StoredLayout &stored) { return !isKnown(stored.layout) && !HasStored(stored.layout); });
    return std::ranges::all_of(layouts_.all, isKnown, &StoredLayout::layout);
  }

  // ---- the steps of the work; each runs in holds of its own --------------------------------------------------------

  void begin() {
    std::vector<std::vector<std::uint8_t>> records;
    for (const auto &[before, now] : inKeys_)
      records.push_back(KeysInIndex(before.name + ':' + before.keys[0].name, before.keys[0].length));
    for (const OutdatedIndex &index : outdated_) EmptyIndex(index.name, index.keyLength, index.now);
    for (std::size_t i = 0; i < records.size(); i++) {
      const auto &[before, now] = inKeys_[i];
      const RecordDesc &record = DescribeRecord(now.number);
      for (const KeyDesc &key : record.keys) {
        // This key has not changed, and still has its entries.
        if (std::ranges::count(outdated_, &key, &OutdatedIndex::now) == 0) continue;
        for (auto place = records[i].begin(); place != records[i].end(); place += before.fixed.size)
          EnterInKey(record, key, Widened({place, place + before.fixed.size}, before, now).data(), 0);
      }
    }
    storeLayouts();
  }

  void finish() {
    for (StoredLayout &stored : layouts_.all) {
      if (&stored != layouts_.newest(stored.layout.isBlock, stored.layout.number)) stored.former = true;
      for (KeyLayout &key : stored.layout.keys)
        key.isWhole |= std::ranges::any_of(newKeys_, [&](const NewKey &added) {
          return added.record->number == stored.layout.number && !stored.layout.isBlock && added.key->name == key.name;
        });
    }
    storeLayouts();
  }

  void storeLayouts() {
    const std::string text = layouts_.text();
    D4BlockStore(LayoutsBlock, text.data(), static_cast<std::int32_t>(text.size()));
  }

  // Calls `use` for all records and settings. `use` returns how many bytes it has written. There is a commit after
  // every `widenedInHold` bytes.
  template <class Use> static bool ForEachVersion(const Progress &progress, Use use) {
    const std::int32_t last = Header().lastSegment;
    for (std::int32_t segment = 1; segment <= last;) {
      const bool kept = Change([&] {
        for (std::int64_t bytes = 0; segment <= last && bytes < widenedInHold; segment++) {
          const Sector first = FindSegment(segment);
          const std::uint8_t *sector = first == NoSector ? nullptr : ReadData(first, 0);
          if (sector && BeginsVersion(sector)) bytes += SectorSize + use(segment, first, VersionHeadIn(sector));
        }
      });
      if (!kept || !progress(segment - 1, last)) return false;
    }
    return true;
  }

  std::int64_t widen(std::int32_t segment, Sector first, const VersionHead &head) {
    const bool isBlock = head.kind == BlockVersion;
    const StoredLayout *const from = layouts_.ofVersion(isBlock, head.number, head.seqnr);
    const StoredLayout *const to = layouts_.newest(isBlock, head.number);
    if (from == to) return 0;
    try {
      ReadVersion(first, data_);
    } catch (const Failure &failure) {
      if (failure.kind != Failure::damaged) throw;
      // The record is damaged, and stays as it is.
      M4Log(0, failure.message);
      return 0;
    }
    const std::vector<std::uint8_t> widened = Widened(data_, from->layout, to->layout);
    ReleaseVersion(first);
    const OfCompany company(head.compnr);
    MoveSegment(segment, StoreVersion(VersionKind(head.kind), head.number, widened));
    return static_cast<std::int64_t>(widened.size());
  }

  std::int64_t enter(Recid id, Sector first, const VersionHead &head) {
    std::int64_t bytes = 0;
    bool isInKeys = false;
    for (const NewKey &added : newKeys_) {
      if (head.kind != RecordVersion || head.number != added.record->number) continue;
      ReadVersion(first, data_, added.record->size);
      isInKeys = added.record->simple;
      EnterInKey(*added.record, *added.key, data_.data(), isInKeys ? 0 : id);
      bytes += SectorSize;
    }
    if (isInKeys) { // the indexes have all fields of the record, so its own copy is deleted
      ReleaseVersion(first);
      RemoveSegment(id);
    }
    return bytes;
  }

  struct OutdatedIndex {
    std::string name;
    std::int32_t keyLength;
    const KeyDesc *now = nullptr; // null: this program does not have the key any more
  };

  StoredLayouts layouts_;
  std::string text_;         // the list of layouts as it is in the file
  bool isReordered_ = false; // the alphabetical order has changed, so all keys have to be sorted again
  std::vector<OutdatedIndex> outdated_;
  // For registers whose records are stored only in the indexes: the old and the new layout, to convert the index
  // entries.
  std::vector<std::pair<Layout, Layout>> inKeys_;
  std::vector<NewKey> newKeys_;
  std::vector<std::uint8_t> data_;
};

} // namespace

bool D4CanFollow(const Layout &layout) {
  Widening widening;
  bool can = false;
  Look([&] { can = widening.read() && widening.canFollow(layout); });
  return can;
}

std::vector<std::string> D4WithoutDescription() {
  Widening widening;
  std::set<std::string> names;
  Look([&] {
    if (widening.read()) names = widening.withoutDescription();
  });
  return {names.begin(), names.end()};
}

bool D4HasStored(const Layout &layout) {
  Widening widening;
  bool has = false;
  Look([&] { has = widening.read() && widening.hasStored(layout); });
  return has;
}

int D4FollowDescriptions(const Progress &progress) {
  Widening widening;
  bool isRead = false, fits = false;
  const auto plan = [&] {
    fits = widening.read() && widening.plan();
    isRead = true;
  };
  // Change() runs `plan` in a database transaction, Look() without one. In a damaged file, no transaction can begin.
  if (D4Damaged()) {
    Look(plan);
    if (!isRead) return 0;
  } else if (!Change(plan)) {
    return BrokenOff;
  }
  if (!fits) return OtherVersion;
  return widening.run(progress) ? 0 : BrokenOff;
}
