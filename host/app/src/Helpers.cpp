#include "app/Helpers.h"

#include "SystemArchives.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "geometry/Cvt.h"
#include "gui/AppMgnt.h"
#include "gui/Message.h"
#include "gui/Unattended.h"
#include "job/KeptPoint.h"
#include "job/Measurement.h"

namespace ABL {
namespace {
SelectionManagerC s_manager;
constexpr int FIRST_USER_KEY = 7, LAST_USER_KEY = 12;

std::array<int, LAST_USER_KEY + 1> ReadUserKeys() {
  std::array<int, LAST_USER_KEY + 1> commands{};
  CPI::SystemArchiveC archive(0, SAK_UserKeys);
  if (!archive.Open()) return commands;
  for (int key = FIRST_USER_KEY; key <= LAST_USER_KEY; ++key) archive.Read(commands[size_t(key)]);
  return commands;
}
bool IsUserKey(int key) { return key >= FIRST_USER_KEY && key <= LAST_USER_KEY; }
}

SelectionManagerC* SelectionManagerC::Instance() { return s_manager.m_selection ? &s_manager : nullptr; }
std::shared_ptr<SelectionItemsC> SelectionManagerC::GetSelection() const { return m_selection; }
SelectionManagerC::ScopeC::ScopeC(std::shared_ptr<SelectionItemsC> selection)
    : m_former(std::exchange(s_manager.m_selection, std::move(selection))) {}
SelectionManagerC::ScopeC::~ScopeC() { s_manager.m_selection = std::move(m_former); }

UserCommandI::~UserCommandI() = default;
bool UserCommandI::OnUserCommand(int) { return false; }

int UserKeysC::GetCommand(int key) { return IsUserKey(key) ? ReadUserKeys()[size_t(key)] : 0; }
void UserKeysC::SetCommand(int key, int command) {
  if (!QTN_ASSERT(IsUserKey(key))) return;
  auto commands = ReadUserKeys();
  commands[size_t(key)] = command;
  CPI::SystemArchiveC archive(0, SAK_UserKeys);
  archive.SetVersionNumber(SYSTEM_ARCHIVE_VERSION);
  for (int k = FIRST_USER_KEY; k <= LAST_USER_KEY; ++k) archive.Write(commands[size_t(k)]);
  QTN_ASSERT(archive.Store());
}
bool UserKeysC::Press(int key) {
  const int command = GetCommand(key);
  if (command == 0) return false;
  auto* survey = dynamic_cast<UserCommandI*>(GUI::AppMgntC::Instance()->GetActiveController());
  if (survey && survey->OnUserCommand(command)) return true;
  const auto& apps = *GUI::AppMgntC::Instance();
  const auto* front = apps.GetActiveApp();
  if (front && front->GetApplId() == command && front->GetActiveController() == apps.GetActiveController()) {
    GUI::ShowInfo(GUI::GetHostMessage(MESSAGE_AppRunsAlready, 0));  // another one would lie over it
    return false;
  }
  if (AppLibrariesC::NeedsJob(command) && !HasJobInUse()) return false;
  return CommandFactoryContainerC::Instance()->ExecuteCommand(command);
}

DoubleValueC::DoubleValueC(double value) { SetValue(value); }
bool DoubleValueC::IsValid() const { return Valid; }
double DoubleValueC::GetValue() const { return Value; }
void DoubleValueC::SetValue(double value) {
  Value = value;
  Valid = !std::isnan(value);
}

ODM::DbTransactionC* TransactionManagerC::Current() { return ODM::DbTransactionC::Current(); }
void TransactionManagerC::HandleError(const ODM::DbErrorC& error, bool show) {
  ODM::DbTransactionC::HandleError(error);
  if (show && !GUI::UnattendedC::IsActive()) GUI::ShowHostMessage(MESSAGE_DatabaseError, 0, error.GetText());
}

bool WriteToJob(ODM::DbDatabaseC* job, const std::function<bool()>& work) {
  if (!QTN_ASSERT(job)) return false;
  const bool isInner = TransactionManagerC::Current();
  TransactionManagerC transaction(job);
  try {
    transaction.Begin();
    if (!work()) return false;
    transaction.Commit();
    return true;
  } catch (const ODM::DbErrorC& error) {
    if (isInner) throw;
    transaction.HandleError(error);
    return false;
  }
}

bool DBCommonFunctionsC::MapPosition2GeoPoint(const SDI::PositionC& position, GMP::Point3DC& point) {
  if (position.GetNumOfDimensions() == 0) return false;
  point = GMP::ToPoint(position);
  const SDI::CrsC& crs = position.GetCRS();
  const bool isWgs84 = crs.GetSystemKind() == SDI::CrsC::CS_Geodetic && crs.GetDatumKind() == SDI::CrsC::GD_WGS84;
  point.SetSpatialReference(isWgs84 ? Ptr<GMP::SpatialReferenceC>(new GMP::GeographicCoordinateSystemC)
                                    : GMP::SpatialReferenceC::GetActive());
  return true;
}

namespace {
void TakeMeasuredPlan(const ODM::DbTechnicalPointRefC& benchmark, SDI::PositionC& position) {
  const auto measured = ODM::FindMeasured(benchmark);
  SDI::PositionC place;
  if (!measured.IsValid() || !CVT::TryToLocalGrid(measured->GetPosition(), place)) return;
  position.GetCRS().SetSystemKind(SDI::CrsC::CS_Grid);
  position.SetCoordinates({place.GetOrd1(), place.GetOrd2(), position.GetOrd3()});
}
}

bool DBCommonFunctionsC::GetPosition(const ODM::DbTechnicalPointRefC& ref, SDI::PositionC& position) {
  if (!ref.IsValid() || ref->GetPosition().GetNumOfDimensions() == 0) return false;
  position = ref->GetPosition();
  if (position.GetNumOfDimensions() == 1) TakeMeasuredPlan(ref, position);
  return true;
}
bool DBCommonFunctionsC::MapTechPoint2GeoPoint(const ODM::DbTechnicalPointRefC& ref, GMP::Point3DC& point) {
  SDI::PositionC position;
  if (!GetPosition(ref, position) || !MapPosition2GeoPoint(position, point)) return false;
  point.SetID(int(ref.GetUniqueId()));
  return true;
}

bool DBCommonFunctionsC::GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC& ref, GMP::Point3DC& point,
                                                    bool needHeight) {
  SDI::PositionC position, local;
  if (!GetPosition(ref, position) || !CVT::TryToLocalGrid(position, local)) return false;
  point = GMP::ToPoint(local);
  point.SetID(int(ref.GetUniqueId()));
  return point.HasPlan() && (!needHeight || !GMP::IsNAN(point.GetZ()));
}

bool DBCommonFunctionsC::IsUsedBySetup(const ODM::DbTechnicalPointRefC& point, bool tell) {
  if (!point.IsValid()) return false;
  ODM::DbDatabaseC& job = *point->GetDatabase();
  bool isUsed = false;
  for (const auto& setup : ODM::DbTPSInstrumentSetupExtentC(job).Select())
    isUsed |= setup->GetStationPoint() == point || setup->GetBacksightPoint() == point;
  for (const auto& base : ODM::DbReferenceStationExtentC(job).Select()) isUsed |= base->GetStationPoint() == point;
  if (isUsed && tell) GUI::ShowHostMessage(MESSAGE_PointOfSetup, 0, point->GetPointId());
  return isUsed;
}
}
