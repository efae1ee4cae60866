#include "QRB_Results.h"

#include "QRB_Map.h"
#include "QRB_Texts.h"
#include "geometry/Cvt.h"
#include "gui/Config.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"

namespace QRB {
namespace {
using LineC = GUI::ComboLineCtrlC;

std::unique_ptr<LineC> MakeLine(int id, int kind, const StringC& caption) {
  auto line = std::make_unique<LineC>(kind);
  line->SetId(id);
  line->SetCaption(caption);
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  return line;
}

std::unique_ptr<GUI::BaseDialogC> MakeMic1Page() {
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* id = page->AddCtrl(MakeLine(1, LineC::IC_String, Text(P_QRB_POINT_ID)));
  id->GetStringInputCtrl()->SetString(POINT_IDS[MS_Mic1]);
  page->AddCtrl(MakeLine(5, LineC::IC_Distance, HostText(HOST_Quality3D)));
  const auto [first, second] = GUI::InPlanOrder(std::pair(2, P_QRB_EASTING), std::pair(3, P_QRB_NORTHING));
  for (const auto& [line, caption] : {first, second, std::pair(4, P_QRB_HEIGHT)})
    page->AddCtrl(MakeLine(line, LineC::IC_Distance, Text(caption)));
  QTN_ASSERT(page->Group(first.first, 4));
  return page;
}

struct ResultC {
  int id;
  int kind;  // IC_None: an empty place
  TextTokenT caption;
};
constexpr ResultC GAP{0, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1};

std::unique_ptr<GUI::BaseDialogC> MakeColumnsPage(std::initializer_list<std::vector<ResultC>> columns) {
  enum { SideBySide = 1, BelowEachOther = 4 };
  auto page = std::make_unique<GUI::DialogC>();
  auto* outer = page->SetLayout(std::make_unique<GUI::LayoutC>(SideBySide));
  for (const auto& column : columns) {
    auto* layout = outer->Add(std::make_unique<GUI::LayoutC>(BelowEachOther));
    for (const ResultC& line : column) {
      if (line.kind != LineC::IC_None) {
        layout->Add(MakeLine(line.id, line.kind, Text(line.caption)));
        continue;
      }
      auto* text = layout->Add(std::make_unique<GUI::TextCtrlC>());
      text->SetId(line.id);
      text->SetText(line.id ? Text(line.caption) : StringC(L" "));
    }
  }
  return page;
}

std::unique_ptr<GUI::BaseDialogC> MakeInversePage() {
  return MakeColumnsPage({{{1, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1},
                           {10, LineC::IC_Angle, P_QRB_INTERNAL_ANGLE},
                           {2, LineC::IC_Azimuth, P_QRB_MIC2_AZIMUTH},
                           GAP,
                           GAP,
                           {6, LineC::IC_Azimuth, P_QRB_MIC3_AZIMUTH}},
                          {GAP,
                           {3, LineC::IC_Distance, P_QRB_MIC2_SLOPE_DISTANCE},
                           {4, LineC::IC_Distance, P_QRB_MIC2_HEIGHT},
                           {5, LineC::IC_Distance, P_QRB_MIC2_CQ},
                           {7, LineC::IC_Distance, P_QRB_MIC3_SLOPE_DISTANCE},
                           {8, LineC::IC_Distance, P_QRB_MIC3_HEIGHT},
                           {9, LineC::IC_Distance, P_QRB_MIC3_CQ}}});
}

std::unique_ptr<GUI::BaseDialogC> MakeMetPage() {
  return MakeColumnsPage(
      {{{1, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1}, {2, LineC::IC_Azimuth, P_QRB_SHORT_AZMIUTH}},
       {GAP, {3, LineC::IC_Distance, P_QRB_SHORT_SLOPE_DISTANCE}, {4, LineC::IC_Distance, P_QRB_SHORT_HEIGHT}}});
}

void ShowValues(const GUI::BaseDialogC* page, std::initializer_list<std::pair<int, double>> values) {
  for (const auto& [line, value] : values) {
    GUI::EditValueCtrlC& output = *dynamic_cast<const GUI::DialogC*>(page)->GetCtrlAs<LineC>(line)->GetValueInputCtrl();
    if (std::isfinite(value))
      output.SetValue(value);
    else
      output.SetEmpty();
  }
}
}

ResultControllerC::ResultControllerC(CoronaModelC* model) : m_model(model) {
  SetTitle(Text(T_QRB_SURVEY_RESULTS));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(MakeMic1Page(), Text(TT_QRB_MICROPHONE_1));
  pages.AddPage(MakeInversePage(), Text(TT_QRB_SURVEY_RESULTS));
  pages.AddPage(MakeMetPage(), Text(TT_QRB_MET));
  m_map = pages.SetMapCtrl(CreateMap());
}
ResultControllerC::~ResultControllerC() = default;

void ResultControllerC::ShowResults() {
  const CoronaModelDataC& data = m_model->GetData();
  const auto& [mic1, mic2, mic3, met] = data.points;
  SDI::PositionC grid;
  const bool isKnown = CVT::TryToLocalGrid(mic1.position, grid);
  const auto known = [&](double value) { return isKnown && value != SDI::NO_HEIGHT ? value : NAN; };
  const GUI::TabbedDialogC& pages = *GetTabbedDialog();
  ShowValues(
      pages.GetPage(0),
      {{5, known(mic1.quality)}, {2, known(grid.GetOrd2())}, {3, known(grid.GetOrd1())}, {4, known(grid.GetOrd3())}});
  ShowValues(pages.GetPage(1), {{10, data.internalAngle},
                                {2, mic2.azimuth},
                                {3, mic2.slopeDistance},
                                {4, mic2.heightDifference},
                                {5, mic2.quality},
                                {6, mic3.azimuth},
                                {7, mic3.slopeDistance},
                                {8, mic3.heightDifference},
                                {9, mic3.quality}});
  ShowValues(pages.GetPage(2), {{2, met.azimuth}, {3, met.slopeDistance}, {4, met.heightDifference}});
}

void ResultControllerC::OnShown() {
  if (!m_model->IsComplete()) {  // one was deleted
    m_model->MeasureMissing();
    Close(GUI::EC_KEY_ESC);
    return;
  }
  ShowResults();
  DrawArray(*m_map, *m_model);
}

void ResultControllerC::OnF1Pressed() {
  if (!GUI::Ask(8004, Text(M_QRB_FINISH_CURRENT_TASK))) {
    GetTabbedDialog()->SetActivePage(1);
    return;
  }
  m_model->Reset();
  Close(GUI::EC_KEY_CONT);
}
}
