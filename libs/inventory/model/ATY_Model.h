#pragma once
#include "app/JobHelper.h"
#include "gui/Model.h"
#include "inventory/rules/ATY_Codelist.h"
#include "inventory/rules/ATY_DataFile.h"
#include "inventory/rules/ATY_JobCodes.h"
#include "job/Points.h"

namespace ATY {
// Annotation 3 of an item: this and the item id. The mark alone is no id.
inline constexpr const wchar_t* ITEM_MARK = L"@ATY@";
inline constexpr int ITEM_ANNOTATION = 2, MAX_ITEM_ID = 64;
// What was surveyed.
inline constexpr unsigned ITEM_CLASSES =
    SDI::PositionC::CCF_Averaged | SDI::PositionC::CCF_Measured | SDI::PositionC::CCF_Navigated;

// An item, wherever it comes from.
struct ItemDataS {
  StringC itemId, code;                                         // "": none. Codes as the job writes them
  ODM::DbTechnicalPointRefC point;                              // null: from the data file
  std::vector<std::pair<StringC, ODM::DbVariantC>> values;      // by attribute; an empty value: none
  bool isCodeKept = false;                                      // code and values stay as they were given to the point
  const ODM::DbVariantC* Find(const StringC& attribute) const;  // null: the code has none of that name
  ODM::DbVariantC Get(const StringC& attribute) const;          // empty: none, or without a value
  bool HasValuesOf(const ItemDataS&) const;                     // for its own attributes
  bool operator==(const ItemDataS&) const = default;
};
using AnnotationsT = std::array<StringC, 4>;

// ---- Items of the job

StringC GetItemId(const StringC& annotation3);                        // "": none
StringC MarkItem(const StringC& annotation3, const StringC& itemId);  // without an id a text of the user's own stays
StringC GetItemId(const ODM::DbTechnicalPointRefC&);
// Of several codes the newest one is the item's, but for those of mere sights: who checks the point in another survey
// leaves the item as it is. That of the given shot counts.
ItemDataS ReadItem(const ODM::DbTechnicalPointRefC&, const ODM::DbTechnicalPointRefC& shot = {});
bool HadCode(const ODM::DbTechnicalPointRefC&);  // before it became an item
// Where it has none of its own, those of its mean, then the newest of the point: a known point's, or a measurement's.
AnnotationsT ReadAnnotations(const ODM::DbTechnicalPointRefC&);
// Code, values, last values of the code list, id and annotations, in one write or the caller's. Without a code the
// point loses its own; without annotations it keeps them. The id stands in annotation 3 whatever the annotations have
// there. False: nothing is written, the user knows why. Further codes of the point stay, except for the quick code of
// the shot: the item took its place.
bool StoreItem(const ODM::DbTechnicalPointRefC&, const ItemDataS&, const std::optional<AnnotationsT>& = {},
               const ODM::DbTechnicalPointRefC& shot = {});
// The newest measurement of that name, for a point that was measured anew since. Null: none.
ODM::DbTechnicalPointRefC FindShot(ODM::DbDatabaseC&, const StringC& pointId);
// The mean that stands for a measured point; it takes over the item id that one of its measurements had. Without a mean
// the point itself. In one write or the caller's.
ODM::DbTechnicalPointRefC GetItemPoint(const ODM::DbTechnicalPointRefC&);
// The code of an item decides whether it is a corner of that line: a kerb is measured with its own code, and a tree
// stands beside it. False: a pipe that begins at a manhole takes all. line: null for none yet.
bool TakesOwnCodeAlone(ODM::DbDatabaseC&, const ODM::DbFeatureRefC& line, const StringC& code);
// A height that was levelled: it counts for the item of its point, whose record is the measurement.
bool IsLevelled(const ODM::DbTechnicalPointRefC&);
// In the caller's write: the item goes on at another point, so this one loses its id, and its code unless both are
// positions of one named point.
void ReleaseItemId(const ODM::DbTechnicalPointRefC& owner, const ODM::DbTechnicalPointRefC& to);
// At the place of the source, as a hidden point. Null, after a message: failed.
ODM::DbTechnicalPointRefC CreateDerivedPoint(const ODM::DbTechnicalPointRefC& source, const StringC& pointId);

// Which file, or where to.
struct PlaceS {
  enum FolderT { Data, OwnFolder, JobFolder };
  unsigned device = 0;  // 0: the default one
  int folder = OwnFolder;
  StringC name;  // without its extension; "": none
  // ownFolder: "Data/Inventory". "": the device is missing.
  StringC GetFolder(const StringC& ownFolder) const;
};

struct SettingsS {
  enum ItemIdModeT { Typed, CountingUp, CountingDown };
  enum FormatT { DataFile, NorthFirst, EastFirst };
  enum CoordinatesT { Geodetic, Grid };

  PlaceS rules, dataFile, exportTo, mergeFrom, mergeTo;
  bool useItemId = false;
  int itemIdMode = Typed;
  CodeFilterS filter;
  int exportFormat = DataFile, coordinates = Grid;
  bool withPosition = false, withTime = false, itemIdInCsv = false, allowDuplicates = false, updateMaster = false;
  StringC company, duplicatePrefix;
};

// What an app tells of itself.
struct SetupS {
  int appId = 0;
  StringC folder = L"Data/Inventory";  // of rules and data files
  bool takesOnlyChoice = false;        // a mandatory attribute that offers one value has it at once
  bool fillsLines = false;             // those of a newly chosen code begin with last or default values
  bool mergesWithoutItemIds = false;   // data files can be merged also while item ids are not used
};

// What the screens of an inventory app share: settings, rules, known items, the next item id.
class InventoryModelC : public GUI::ModelC {
 public:
  explicit InventoryModelC(const SetupS&);
  ~InventoryModelC() override;
  const SetupS& GetSetup() const;
  ODM::DbDatabaseC* GetDatabase() const;  // the measuring job

  StringC lastCode;  // of the item stored last: the next one begins with it
  // On the page of a survey that was left: the survey with the other instrument goes on with it.
  ItemDataS typed;
  std::optional<AnnotationsT> typedAnnotations;
  SettingsS settings;
  bool LoadApplConfigData();  // false: nothing stored, or damaged; the defaults
  bool StoreApplConfigData();

  // ---- Rules and known items

  const CodelistC& GetCodelist() const;
  // As a whole, after the last check. Tells (EV_Rules, 0); pages copy what they show.
  bool SetCodeRules(CodeRulesS);
  enum EventT { EV_Rules = 1 };
  virtual bool IsLength(const StringC& attribute) const;  // hook: its real numbers are stored in metres. Base false
  const DataFileC& GetDataFile() const;                   // without blocks: none
  void SetDataFile(DataFileC);

  // ---- Items by id: the job first, then the data file

  ODM::DbTechnicalPointRefC FindPoint(const StringC& itemId) const;  // null: none of the job has that id
  bool FindItem(const StringC& itemId, ItemDataS&) const;
  bool IsItemIdExist(const StringC& itemId) const;
  // At most that many. In the data file only when the job has none. list: only what it shows.
  std::vector<ItemDataS> FindItemsByEnding(const StringC&, bool alsoInDataFile, size_t limit,
                                           GUI::ListIteratorC* list = nullptr) const;

  // ---- Ids

  StringC GenerateItemId();  // "": ids are typed, there is none to go on from, or none follows, which the user is told
  void UpdateItemIdGenerator(const StringC& stored);
  void ResetItemIdGenerator();  // goes on with the newest item of the job
  // Before a store: asks when an item has that point id. False: the user declines.
  bool CheckDuplicatePointID(const StringC& pointId);
  const StringC& GetReusedItemId() const { return m_reusedId; }  // of the item that the user then goes on with
  StringC TakeReusedItemId();                                    // once

 protected:
  virtual bool TakeMapping(const CodeRulesS&);  // hook of SetCodeRules. False refuses the rules, the user knows why
  // An app adds its own behind them.
  virtual bool ReadSettings(CPI::ArchiveC&);
  virtual void WriteSettings(CPI::ArchiveC&) const;
  virtual bool IsCountedOn(const ODM::DbTechnicalPointRefC&) const;  // hook: new item ids may follow its one. Base true

 private:
  StringC GetJobPath() const;
  SetupS m_setup;
  ABL::JobHelperC m_job;
  CodelistC m_codelist;
  DataFileC m_dataFile;
  StringC m_lastId, m_reusedId;
};
}
