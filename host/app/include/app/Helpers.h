#pragma once
#include "base/Std.h"
#include "geometry/Types.h"
#include "job/Points.h"
#include "job/Transaction.h"

namespace ABL {
// What the user has selected on a map, for a command that works on it. Held by std::shared_ptr.
class SelectionItemsC {
 public:
  enum CommandIdT { CI_None = 0, CI_ViewLine = 51, CI_3dViewer = 67 };

  struct ItemT {
    uint32_t UniqueId = 0;
    int Type = 0;  // in the 3D viewer: 1 IFC object, 2 surface part
    ODM::DbDatabaseC* Database = nullptr;
  };

  std::vector<ItemT> Items;
  CommandIdT Command = CI_None;
};

// Hands the selection to commands: whoever starts one keeps a scope meanwhile.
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

// A screen that does some commands in its own way.
class UserCommandI {
 public:
  virtual ~UserCommandI();
  virtual bool OnUserCommand(int command);  // base: false, the command is then executed by number
};

// The commands that the user has put on F7 to F12.
struct UserKeysC {
  static int GetCommand(int key);  // key 7 to 12; 0: nothing
  static void SetCommand(int key, int command);
  static bool Press(int key);  // false: nothing is on it, or it was refused
};

// A number, or nothing.
struct DoubleValueC {
  bool Valid = false;
  double Value = 0.0;
  DoubleValueC() = default;
  DoubleValueC(double);  // NaN: nothing
  bool IsValid() const;
  double GetValue() const;
  void SetValue(double);
};

// ---- Writing to a job

// Does the work in a transaction: one of its own, or within the caller's. False: nothing is written, because the work
// said no, or because the job could not be written, which the user has been told. Within a transaction of the caller
// the job's ODM::DbErrorC goes on to him instead: nothing of his may stay either, and the user is told once.
bool WriteToJob(ODM::DbDatabaseC*, const std::function<bool()>& work);

// A transaction that tells the user of errors: for what WriteToJob does not fit, such as reading.
class TransactionManagerC : public ODM::DbTransactionC {
 public:
  using ODM::DbTransactionC::DbTransactionC;
  static ODM::DbTransactionC* Current();
  void HandleError(const ODM::DbErrorC&, bool show = true);  // rolls back, logs, and shows the error's text
};

// ---- Stored points

// The axes change sides here: a stored position has the northing first, a point of GMP the easting (X).
struct DBCommonFunctionsC {
  enum { OD_DeleteSuccess = 0, OD_Refused = 1, OD_NotFound = 2 };

  static bool GetPosition(const ODM::DbTechnicalPointRefC&, SDI::PositionC&);
  // In the local grid of the job.
  static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&, bool needHeight = true);
  // Both keep the position's reference system; the first gives the point the record's id.
  static bool MapTechPoint2GeoPoint(const ODM::DbTechnicalPointRefC&, GMP::Point3DC&);
  static bool MapPosition2GeoPoint(const SDI::PositionC&, GMP::Point3DC&);

  // The point is station or backsight of a setup, which would lose it. Tell: the user reads why it stays.
  static bool IsUsedBySetup(const ODM::DbTechnicalPointRefC&, bool tell = false);
  // Refuses a point that a station setup uses. Ask: the user is asked first, and told why it is refused.
  static int DeleteTechPoint(ODM::DbDatabaseC*, uint32_t uniqueId, bool ask);
};
}
