#include "app/Deletion.h"
#include "app/Dependents.h"
#include "app/Helpers.h"
#include "base/HostTexts.h"
#include "data/PointPage.h"
#include "geometry/Cvt.h"
#include "gui/Complaint.h"
#include "gui/Config.h"
#include "gui/ListCtrls.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "gui/TableDialog.h"
#include "gui/ValueText.h"
#include "screens/DataManagement.h"

namespace ABL {
namespace {
using namespace Screens;
using PointT = ODM::DbTechnicalPointC;
constexpr int WITH_MEASUREMENTS = 2;
}

void DMPointEditModelC::SetMode(int mode) { m_mode = mode; }
int DMPointEditModelC::GetMode() const { return m_mode; }
void DMPointEditModelC::SetAverageHelper(AverageHelperC* average) { m_average = average; }
AverageHelperC* DMPointEditModelC::GetAverageHelper() const { return m_average; }
void DMPointEditModelC::SetPoint(const ODM::DbTechnicalPointRefC& point) { SetSelectedPoint(point); }
void DMPointEditModelC::SetPages(int mask) { m_pages = mask; }
int DMPointEditModelC::GetPages() const { return m_pages; }

// The measurements of an averaged point with their differences from it. One that is not ticked is left out of the
// average, and one must remain that has a place in the grid.
class MeasurementsPageC : public GUI::TableDialogC {
 public:
  MeasurementsPageC(DataManagementModelC* model, AverageHelperC* average, PointPageC& coordinates)
      : m_model(model), m_coordinates(coordinates) {
    if (average) m_average = average;
    m_average->SetDatabase(model->GetDatabase());
    m_list = SetTable(std::make_unique<GUI::ListMultiColCtrlC>());
    const std::array<unsigned, 5> titles{HOST_Time, HOST_DeltaEasting, HOST_DeltaNorthing, HOST_DeltaHeight,
                                         HOST_Quality3D};
    const auto [first, second] = GUI::InPlanOrder(1, 2);
    for (const int column : {0, first, second, 3, 4}) m_list->AddCol(HostText(titles[size_t(column)]), column);
    m_list->SetCheckable(true);
    m_marked.Attach(m_list->GetSubject());
    Fill();
  }
  ODM::DbTechnicalPointRefC GetAverage() const { return m_average->GetAveragedPoint(); }
  bool AreApart() const { return m_isApart; }
  void Fill() {
    const int selected = m_list->GetSelectedId();
    m_list->RemoveAllRows();
    const auto named = m_model->GetAbstractPoint();
    if (!named.IsValid()) return;
    m_average->SetPointId(named->GetPointId());
    SDI::PositionC mean;
    CVT::TryToLocalGrid(m_model->GetSelectedPoint()->GetPosition(), mean);
    for (const auto& point : named->GetTechnicalPoints().Select()) {
      if (point.IsNull() || point->GetCoordinateClass() != SDI::PositionC::CC_Measured) continue;
      const bool isLevelled = point->GetPosition().GetCoordinateSubClass() == SDI::PositionC::CSC_HeightOnly;
      if (!isLevelled) AddRow(point, mean);
    }
    if (selected >= 0) m_list->SetSelectedId(selected);
    const bool isApart = m_average->AreMeasurementsApart();
    if (std::exchange(m_isApart, isApart) == isApart) return;
    const StringC warning = m_isApart ? Text(TXT_TooFarApart) : StringC();
    SetMessageText(warning);
    m_coordinates.SetMessageText(warning);
  }

 private:
  void AddRow(const ODM::DbTechnicalPointRefC& point, const SDI::PositionC& mean) {
    const int row = int(point.GetUniqueId());
    SDI::PositionC grid;
    double quality = GMP::NaN();
    const bool hasPlace = CVT::TryToLocalGrid(point->GetPosition(), grid);
    grid.GetQuality().GetCQ(3, quality);
    const bool hasHeights = grid.GetNumOfDimensions() == 3 && mean.GetNumOfDimensions() == 3;
    const std::array<double, 4> lengths{hasPlace ? grid.GetOrd2() - mean.GetOrd2() : GMP::NaN(),
                                        hasPlace ? grid.GetOrd1() - mean.GetOrd1() : GMP::NaN(),
                                        hasHeights ? grid.GetOrd3() - mean.GetOrd3() : GMP::NaN(), quality};
    m_list->AddRow(row);
    m_list->SetCellText(0, row, GUI::Time2String(point->GetTime()));
    for (size_t i = 0; i < lengths.size(); ++i) {
      m_list->SetCellText(int(i) + 1, row, GUI::Value2String(lengths[i], LineT::IC_Distance));
    }
    m_list->SetRowChecked(row, !(point->GetStatus() & PointT::TS_Deleted));
  }
  void OnMarked(int event, int) {
    if (event != GUI::CE_RowChecked) return;
    ODM::DbDatabaseC* job = m_model->GetDatabase();
    const int row = m_list->GetSelectedId();
    auto point = job->Get<PointT>(uint32_t(row));
    if (!point.IsValid()) return;
    const bool isTicked = m_list->IsRowChecked(row);
    bool isLast = false;
    const bool isWritten = CorrectPoints(job, [&] {
      CorrectionC correction(point->GetAbstractPoint());
      isTicked ? point->SetStatus(0, PointT::TS_Deleted) : point->SetStatus(PointT::TS_Deleted);
      bool isOutOfLimit = false;
      m_average->CalculateAverage(isOutOfLimit);
      isLast = !isTicked && m_average->GetCount(0) > 0 && m_average->GetCount(1) == 0;
      if (isLast) return false;
      correction.Follow();
      return true;
    });
    if (isLast) GUI::Complain(*this, Text(TXT_MeanNeedsOne));
    if (isWritten) m_model->SetModified(true);
    if (const auto mean = GetAverage(); isWritten && mean.IsValid()) m_coordinates.ShowPosition(mean->GetPosition());
    Fill();
  }

  Ptr<DataManagementModelC> m_model;
  PointPageC& m_coordinates;
  AverageHelperC m_own;
  AverageHelperC* m_average = &m_own;
  GUI::ListMultiColCtrlC* m_list;
  bool m_isApart = false;  // those that count
  OBS::ObserverC m_marked{this, &MeasurementsPageC::OnMarked};
};

namespace {
// By hand or from a file, whatever instrument it is for.
bool IsEntered(const SDI::PositionC& position) {
  constexpr int OFFICE = 4;
  const int group = position.GetInstrumentGroup();
  return group == SDI::PositionC::IG_Null || group == OFFICE ||
         position.GetCoordinateSourcePos() == SDI::PositionC::CSRC_Entered;
}
}

DMPointEditControllerC::DMPointEditControllerC(DataManagementModelC* model) {
  if (model) SetModel(model);
}
DMPointEditControllerC::~DMPointEditControllerC() = default;

void DMPointEditControllerC::OnInitController() {
  GUI::TabbedControllerC::OnInitController();
  auto* model = dynamic_cast<DataManagementModelC*>(GetModel());
  if (m_page || !QTN_ASSERT(model)) return;
  const auto point = model->GetSelectedPoint();
  if (!QTN_ASSERT(point.IsValid())) return;
  auto* edit = dynamic_cast<DMPointEditModelC*>(model);
  const bool isAverage = edit ? edit->GetMode() == 1 : point->GetCoordinateClass() == SDI::PositionC::CC_Averaged;
  SetTitle(point->GetPointId());
  m_page = GetTabbedDialog()->AddPage(std::make_unique<PointPageC>(model->GetDatabase()), HostText(HOST_Coordinates));
  m_page->ShowId(point->GetPointId());
  m_page->ShowPosition(point->GetPosition());
  m_page->ShowCode(point);
  if (!IsEntered(point->GetPosition()) || isAverage) m_page->LockPosition();
  if (point->GetCoordinateClass() == SDI::PositionC::CC_Measured) m_page->ShowPole(point);
  if (isAverage && (!edit || edit->GetPages() & WITH_MEASUREMENTS)) {
    m_measurements = GetTabbedDialog()->AddPage(
        std::make_unique<MeasurementsPageC>(model, edit ? edit->GetAverageHelper() : nullptr, *m_page),
        HostText(HOST_Observations));
    // It comes up by itself while points are measured: the next id that is typed must not rename this one.
    if (m_measurements->AreApart()) GetTabbedDialog()->SetActivePage(1);
  }
  SetFunctionKey(GUI::FK1, HostText(HOST_Store), this);
}

void DMPointEditControllerC::OnReturned() {
  GUI::TabbedControllerC::OnReturned();
  const auto* model = dynamic_cast<DataManagementModelC*>(GetModel());
  const auto point = model ? model->GetSelectedPoint() : ODM::DbTechnicalPointRefC();
  if (!point.IsValid()) {
    Close(GUI::EC_KEY_ESC);
    return;
  }
  if (m_page->Follow(point) == GetTitle()) SetTitle(point->GetPointId());
  if (m_measurements) m_measurements->Fill();
}

void DMPointEditControllerC::OnF1Pressed() {
  auto* model = dynamic_cast<DataManagementModelC*>(GetModel());
  const auto point = model ? model->GetSelectedPoint() : ODM::DbTechnicalPointRefC();
  if (!m_page || !point.IsValid() || !m_page->ConfirmInput()) return;
  const StringC id = m_page->GetId();
  auto named = point->GetAbstractPoint();
  const bool isRenamed = m_page->IsRenamed() && id != named->GetPointId();
  if (isRenamed && !model->GetDatabase()->FindPoint(id).IsNull()) {
    GUI::ShowHostMessage(MESSAGE_ExistsAlready, 0, id);
    m_page->FocusId();
    return;
  }
  SDI::PositionC position = point->GetPosition();
  const bool isEntered = IsEntered(position) && !m_measurements;
  if (isEntered && !m_page->ReadPosition(position)) {
    GUI::Complain(*m_page, HostText(HOST_ValueMissing));
    return;
  }
  const bool isMoved = isEntered && m_page->IsMoved();
  const auto left = m_page->AskLinesToLeave(point);
  if (!point.IsValid()) return;  // deleted meanwhile
  const bool isWritten = CorrectPoints(model->GetDatabase(), [&] {
    if (isRenamed) named->SetPointId(id);
    if (isMoved) {
      position.SetQuality({});
      MovePoint(point, position);
    }
    m_page->StorePole(point);
    LeaveLines(point, left);
    return QTN_ASSERT(m_page->StoreCode(point));
  });
  if (!isWritten) return;
  model->SetModified(true);
  Close(GUI::EC_KEY_CONT);
}
}
