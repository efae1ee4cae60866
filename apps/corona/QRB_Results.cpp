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

std::unique_ptr<LineC> MakeLine(int id, int kind, TextTokenT caption, double value) {
  auto line = std::make_unique<LineC>(kind);
  line->SetId(id);
  line->SetCaption(Text(caption));
  line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
  if (std::isfinite(value)) line->GetValueInputCtrl()->SetValue(value);
  return line;
}

std::unique_ptr<GUI::BaseDialogC> MakeMic1Page(const MeasuredPointC& mic1) {
  auto page = std::make_unique<GUI::StandardDialogC>();
  auto* id = page->AddCtrl(MakeLine(1, LineC::IC_String, P_QRB_POINT_ID, NAN));
  id->GetStringInputCtrl()->SetString(POINT_IDS[MS_Mic1]);
  SDI::PositionC grid;
  const bool known = CVT::TryToLocalGrid(mic1.position, grid);
  const auto add = [&](int line, TextTokenT caption, double value) {
    return page->AddCtrl(MakeLine(line, LineC::IC_Distance, caption, known ? value : NAN));
  };
  add(5, P_QRB_POINT_ID, mic1.quality)->SetCaption(HostText(HOST_Quality3D));
  const auto [first, second] =
      GUI::InPlanOrder(std::tuple(2, P_QRB_EASTING, grid.GetOrd2()), std::tuple(3, P_QRB_NORTHING, grid.GetOrd1()));
  for (const auto& [line, caption, value] : {first, second}) add(line, caption, value);
  add(4, P_QRB_HEIGHT, grid.GetOrd3() == SDI::NO_HEIGHT ? NAN : grid.GetOrd3());
  QTN_ASSERT(page->Group(std::get<0>(first), 4));
  return page;
}

struct ResultC {
  int id;
  int kind;  // IC_None: an empty place
  TextTokenT caption;
  double value;
};
constexpr ResultC GAP{0, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1, NAN};

std::unique_ptr<GUI::BaseDialogC> MakeColumnsPage(std::initializer_list<std::vector<ResultC>> columns) {
  enum { SideBySide = 1, BelowEachOther = 4 };
  auto page = std::make_unique<GUI::DialogC>();
  auto* outer = page->SetLayout(std::make_unique<GUI::LayoutC>(SideBySide));
  for (const auto& column : columns) {
    auto* layout = outer->Add(std::make_unique<GUI::LayoutC>(BelowEachOther));
    for (const ResultC& line : column) {
      if (line.kind != LineC::IC_None) {
        layout->Add(MakeLine(line.id, line.kind, line.caption, line.value));
        continue;
      }
      auto* text = layout->Add(std::make_unique<GUI::TextCtrlC>());
      text->SetId(line.id);
      text->SetText(line.id ? Text(line.caption) : StringC(L" "));
    }
  }
  return page;
}

std::unique_ptr<GUI::BaseDialogC> MakeInversePage(const CoronaModelDataC& data) {
  const MeasuredPointC &mic2 = data.points[MS_Mic2], &mic3 = data.points[MS_Mic3];
  return MakeColumnsPage({{{1, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1, NAN},
                           {10, LineC::IC_Angle, P_QRB_INTERNAL_ANGLE, data.internalAngle},
                           {2, LineC::IC_Azimuth, P_QRB_MIC2_AZIMUTH, mic2.azimuth},
                           GAP,
                           GAP,
                           {6, LineC::IC_Azimuth, P_QRB_MIC3_AZIMUTH, mic3.azimuth}},
                          {GAP,
                           {3, LineC::IC_Distance, P_QRB_MIC2_SLOPE_DISTANCE, mic2.slopeDistance},
                           {4, LineC::IC_Distance, P_QRB_MIC2_HEIGHT, mic2.heightDifference},
                           {5, LineC::IC_Distance, P_QRB_MIC2_CQ, mic2.quality},
                           {7, LineC::IC_Distance, P_QRB_MIC3_SLOPE_DISTANCE, mic3.slopeDistance},
                           {8, LineC::IC_Distance, P_QRB_MIC3_HEIGHT, mic3.heightDifference},
                           {9, LineC::IC_Distance, P_QRB_MIC3_CQ, mic3.quality}}});
}

std::unique_ptr<GUI::BaseDialogC> MakeMetPage(const MeasuredPointC& met) {
  return MakeColumnsPage(
      {{{1, LineC::IC_None, P_QRB_RELATIVE_TO_MIC1, NAN}, {2, LineC::IC_Azimuth, P_QRB_SHORT_AZMIUTH, met.azimuth}},
       {GAP,
        {3, LineC::IC_Distance, P_QRB_SHORT_SLOPE_DISTANCE, met.slopeDistance},
        {4, LineC::IC_Distance, P_QRB_SHORT_HEIGHT, met.heightDifference}}});
}
}

ResultControllerC::ResultControllerC(CoronaModelC* model) : m_model(model) {
  SetTitle(Text(T_QRB_SURVEY_RESULTS));
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  const CoronaModelDataC& data = model->GetData();
  GUI::TabbedDialogC& pages = *GetTabbedDialog();
  pages.AddPage(MakeMic1Page(data.points[MS_Mic1]), Text(TT_QRB_MICROPHONE_1));
  pages.AddPage(MakeInversePage(data), Text(TT_QRB_SURVEY_RESULTS));
  pages.AddPage(MakeMetPage(data.points[MS_Met]), Text(TT_QRB_MET));
  m_map = pages.SetMapCtrl(CreateMap());
}
ResultControllerC::~ResultControllerC() = default;

void ResultControllerC::OnControllerActivated() {
  TabbedControllerC::OnControllerActivated();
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
