// How stored records get new fields. First the new layouts are stored in the file. Then every record and block with an
// older layout is written again, a few in each hold. So the file grows little, and the work can stop at any point: the
// seqnr tells which versions are done, and the next opening goes on with the others. At the end, new and changed keys
// are filled. Records of registers that are now stored only in their keys are moved there.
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

// Everything that is stored in this scope gets the number of that company.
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
  // Reads the layouts that the file has. Returns false if they cannot be understood.
  bool read() {
    const std::int32_t size = D4BlockSize(LayoutsBlock);
    if (!size && D4Damaged()) Damaged("The file does not tell how its records lie");
    std::string text(size, '\0');
    D4BlockRead(LayoutsBlock, text.data(), size);
    auto stored = size ? StoredLayouts::read(text) : StoredLayouts{.order = OrderOfLetters(), .all = {}};
    if (!stored) return false;
    layouts_ = std::move(*stored);
    text_ = std::move(text);
    if (!size && Header().lastSeqnr > 0) layouts_ = StoredLayouts::first(); // lastSeqnr 0: nothing was stored yet
    return true;
  }

  // Finds out what has to be done. Returns false if the file cannot be adapted to the descriptions.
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

  // Returns false if the user has broken the work off, or if the disk is full.
  bool run(const Progress &progress) {
    const bool hasWork = layouts_.unfinished() || !newKeys_.empty();
    if (!hasWork && layouts_.text() == text_) return true;
    if (D4Damaged()) return !hasWork; // a damaged file is not written any more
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

  // The keys that the file has from now on. Keys that the program does not have any more stay in the list, but empty.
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

  // Whether the register has records. While all its keys are being built this is unknown, and it returns true.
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

  // Drops the layouts of unknown registers and blocks that are empty. Returns false if some of them have data, which a
  // newer program has stored and which must not be lost. Registers of scripts are allowed, as the scripts describe them
  // later.
  bool dropUnknown() {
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
        if (std::ranges::count(outdated_, &key, &OutdatedIndex::now) == 0) continue; // the index still has its entries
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

  // Calls `use` for all records and blocks. `use` returns how many bytes it has written: after `widenedInHold` bytes a
  // new hold begins.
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
      M4Log(0, failure.message); // leaves the version as it is: it could not be read before, either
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
    if (isInKeys) { // the record is only in its keys from now on
      ReleaseVersion(first);
      RemoveSegment(id);
    }
    return bytes;
  }

  struct OutdatedIndex {
    std::string name;
    std::int32_t keyLength;
    const KeyDesc *now = nullptr; // null: the program does not have this key any more
  };

  StoredLayouts layouts_;
  std::string text_;         // of the layouts, as it is in the file
  bool isReordered_ = false; // the program's language has its letters in another order than the keys
  std::vector<OutdatedIndex> outdated_;
  std::vector<std::pair<Layout, Layout>> inKeys_; // old and new layout of registers that are stored in their keys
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
  // `plan` runs in a hold, as its end shows whether the file could be read. A damaged file allows no hold: there `plan`
  // runs without one, and uses what can still be read.
  if (D4Damaged()) {
    Look(plan);
    if (!isRead) return 0;
  } else if (!Change(plan)) {
    return BrokenOff;
  }
  if (!fits) return OtherVersion;
  return widening.run(progress) ? 0 : BrokenOff;
}
