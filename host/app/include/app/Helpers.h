#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace ABL {
// held by std::shared_ptr
class SelectionItemsC {
 public:
  enum CommandIdT { CI_None = 0, CI_ViewLine = 51, CI_3dViewer = 67 };

  // type in the 3D viewer: 1 IFC object, 2 surface part
  struct ItemT {
    uint32_t UniqueId = 0;
    int Type = 0;
    ODM::DbDatabaseC* Database = nullptr;
  };

  std::vector<ItemT> Items;
  CommandIdT Command = CI_None;
};

class SelectionManagerC {
 public:
  static SelectionManagerC* Instance();  // null unless a scope is alive
  std::shared_ptr<SelectionItemsC> GetSelection() const;

  class ScopeC {
   public:
    explicit ScopeC(std::shared_ptr<SelectionItemsC>);
    ~ScopeC();
    ScopeC(const ScopeC&) = delete;
    ScopeC& operator=(const ScopeC&) = delete;

   private:
    std::shared_ptr<SelectionItemsC> m_former;
  };

 private:
  std::shared_ptr<SelectionItemsC> m_selection;
};
}

namespace ABL {
// base of the GNSS stake-out controller: a survey may do a command in its own way
class UserCommandI {
 public:
  virtual ~UserCommandI();
  // base: false, the command is then executed by number
  virtual bool OnUserCommand(int command);
};

// what the user has put on F7 to F12 (7..12); 0 nothing
struct UserKeysC {
  static int GetCommand(int key);
  static void SetCommand(int key, int command);
  // registered with GUI::AppMgntC for keys that no page took
  static bool Press(int key);
};

// "number or nothing"
struct DoubleValueC {
  bool Valid = false;
  double Value = 0.0;
  DoubleValueC() = default;
  DoubleValueC(double);
  bool IsValid() const;
  double GetValue() const;
  void SetValue(double);
};

class TransactionManagerC : public ODM::DbTransactionC {
 public:
  using ODM::DbTransactionC::DbTransactionC;
  static ODM::DbTransactionC* Current();
  // roll back, log, message 7777 with the text
  void HandleError(const ODM::DbErrorC&, bool show = true);
};

// Does the work in a transaction: one of its own, or within the caller's. False: nothing is written, because the work
// said no, or because the job could not be written, which the user has been told. Within a transaction of the caller
// the job's ODM::DbErrorC goes on to him instead: nothing of his may stay either, and the user is told once.
bool WriteToJob(ODM::DbDatabaseC*, const std::function<bool()>& work);

struct DBCommonFunctionsC {
  enum { OD_DeleteSuccess = 0, OD_Refused = 1, OD_NotFound = 2 };

  // local grid of the job
  static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&, bool needHeight = true);
  // keeps the position's reference system, sets the point's id = record id
  static bool MapTechPoint2GeoPoint(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&);
  static bool MapPosition2GeoPoint(const SDI::PositionC&, GMP::Point3DC&);
  static bool GetPosition(const ODM::DbTechnicalPointRefC&, SDI::PositionC&);
  // The point is station or backsight of a setup, which would lose it. `tell`: the user reads why it stays.
  static bool IsUsedBySetup(const ODM::DbTechnicalPointRefC&, bool tell = false);
  // asks with message 67 when `ask`; refuses a point in use by a setup
  static int DeleteTechPoint(ODM::DbDatabaseC*, uint32_t uniqueId, bool ask);
};
}
