#include "check/KNM_MultipleHeights.h"

#include "app/HostNumbers.h"
#include "app/Registry.h"
#include "base/Archive.h"
#include "base/HostTexts.h"
#include "gui/ComboLine.h"
#include "gui/StandardDialog.h"
#include "gui/ValueText.h"
#include "measure/SurveyModel.h"
#include "model/KNM_StakedPoint.h"

namespace KNM {
namespace {
using LineT = GUI::ComboLineCtrlC;
constexpr int KEY_LastHeights = 4, ARCHIVE_VERSION = 1;

double GetPrevious(const MultipleHeightsT& list, size_t index) {
  while (index-- > 1) {
    if (list[index].bEnabled) return list[index].dHeight;
  }
  return list[0].dHeight;
}
void Place(MultipleHeightsT& list, size_t index, double height) {
  const double measured = list[0].dHeight - list[0].dHeightDifference;
  TYPE_MultiHeightPoint& one = list[index];
  one.bEnabled = true;
  one.dHeight = height;
  one.dOffset = height - list[0].dHeight;
  one.dHeightDifference = height - measured;
}
void CountFromPrevious(MultipleHeightsT& list) {
  for (size_t i = 1; i < list.size(); ++i) {
    if (list[i].bEnabled) list[i].dOffsetToPrevious = list[i].dHeight - GetPrevious(list, i);
  }
}
}

void ChangeHeight(MultipleHeightsT& list, size_t index, double height, TYPE_MultiHeightOffsetMethodT method) {
  if (!QTN_ASSERT(index > 0 && index < list.size())) return;
  Place(list, index, height);
  if (method == MHO_ToPrevious) {
    for (size_t i = index + 1; i < list.size(); ++i) {
      if (list[i].bEnabled) Place(list, i, GetPrevious(list, i) + list[i].dOffsetToPrevious);
    }
  }
  CountFromPrevious(list);
}

void ChangeHeightOffset(MultipleHeightsT& list, size_t index, double offset, TYPE_MultiHeightOffsetMethodT method) {
  if (!QTN_ASSERT(index > 0 && index < list.size())) return;
  ChangeHeight(list, index, offset + (method == MHO_ToPrevious ? GetPrevious(list, index) : list[0].dHeight), method);
}

void RemoveHeight(MultipleHeightsT& list, size_t index) {
  if (!QTN_ASSERT(index > 0 && index < list.size())) return;
  list[index] = {};
  CountFromPrevious(list);
}

void SetFirstHeight(MultipleHeightsT& list, const TYPE_MultiHeightPoint& first) {
  list[0] = first;
  for (size_t i = 1; i < list.size(); ++i) {
    if (list[i].bEnabled) Place(list, i, list[i].dHeight);
  }
  CountFromPrevious(list);
}

void LoadLastHeights(MultipleHeightsT& list) {
  std::fill(list.begin() + 1, list.end(), TYPE_MultiHeightPoint());
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_LastHeights);
  unsigned long version = 0;
  if (!archive.Open() || !archive.GetVersionNumber(&version) || version != ARCHIVE_VERSION) return;
  for (size_t i = 1; i < list.size(); ++i) {
    bool isOn = false;
    double offset = 0;
    if (!archive.Read(isOn) || !archive.Read(offset) || !archive.Read(list[i].strCode)) break;
    if (isOn && std::isfinite(offset)) Place(list, i, list[0].dHeight + offset);
  }
  CountFromPrevious(list);
}

bool StoreLastHeights(const MultipleHeightsT& list) {
  CPI::ConfigSetArchiveC archive(KNM_APP_ID, KEY_LastHeights);
  archive.SetVersionNumber(ARCHIVE_VERSION);
  for (size_t i = 1; i < list.size(); ++i)
    archive.Write(list[i].bEnabled), archive.Write(list[i].dOffset), archive.Write(list[i].strCode);
  return archive.Store();
}

// A row a height: height, offset, code, cut or fill. Their ids are ten times the row and the column.
class MultipleHeightsControllerC::PageC : public GUI::StandardDialogC {
 public:
  explicit PageC(SwiftMarkModelC& model)
      : m_model(model), m_heights(model.GetMultipleHeights()), m_method(model.GetMultiHeightOffsetMethod()) {
    SetTitle(Text(T_KNM_HEIGHTS));
  }

  void OnInitDialog() override {
    m_measured = GUI::AddOutput(*this, LineT::IC_Distance, Text(P_KNM_MEASURED_HEIGHT));
    m_from = AddCtrl(std::make_unique<LineT>(LineT::IC_ComboBox));
    m_from->SetId(1);
    m_from->SetCaption(Text(P_KNM_HEIGHTS_FROM));
    m_from->GetComboBoxInputCtrl()->AddItem(Text(V_KNM_FROM_FIRST), MHO_ToFirst);
    m_from->GetComboBoxInputCtrl()->AddItem(Text(V_KNM_FROM_PREVIOUS), MHO_ToPrevious);
    m_onInput.Attach(m_from->GetSubject());

    GUI::ComboLineFlexCtrlC* titles = AddCtrl(std::make_unique<GUI::ComboLineFlexCtrlC>());
    for (const TextTokenT title : {P_KNM_HEIGHT, P_KNM_HEIGHTS_OFFSET, P_KNM_POINT_CODE, P_KNM_CUT_FILL})
      titles->AddChild(std::make_unique<GUI::TextCtrlC>())->SetText(Text(title));
    for (size_t i = 0; i < m_heights.size(); ++i) AddRow(i);
    StandardDialogC::OnInitDialog();
  }

  void RefreshControls() override {
    m_measured->GetValueInputCtrl()->SetValue(m_heights[0].dHeight - m_heights[0].dHeightDifference);
    m_from->GetComboBoxInputCtrl()->SetSelectedId(m_method);
    for (size_t i = 0; i < m_rows.size(); ++i) {
      const RowS& row = m_rows[i];
      const TYPE_MultiHeightPoint& one = m_heights[i];
      const double offset = m_method == MHO_ToFirst ? one.dOffset : one.dOffsetToPrevious;
      row.height->GetValueInputCtrl()->SetValue(one.bEnabled ? one.dHeight : GMP::NaN());
      row.offset->GetValueInputCtrl()->SetValue(one.bEnabled ? offset : GMP::NaN());
      row.cutFill->SetText(one.bEnabled
                               ? Text(IsAboveZero(one.dHeightDifference) ? P_KNM_FILL : P_KNM_CUT) + StringC(L" ") +
                                     GUI::Value2String(std::abs(one.dHeightDifference), LineT::IC_Distance, true)
                               : StringC());
      if (row.survey->GetCodeText() == one.strCode) continue;
      row.survey->SetCode(m_model.FindCode(one.strCode, false));
      row.survey->SetCodeText(one.strCode);
      row.survey->Notify(ABL::SE_Code);
    }
    StandardDialogC::RefreshControls();
  }

  void OnChildFocusGot(int id) override {
    StandardDialogC::OnChildFocusGot(id);
    m_row = id / 10 - 1;
    ShowClearKey();
  }

  void Set(const MultipleHeightsT& heights) {
    m_heights = heights;
    RefreshControls();
    ShowClearKey();
  }
  // Takes what the code lines say.
  const MultipleHeightsT& Get() {
    for (size_t i = 1; i < m_rows.size(); ++i) m_heights[i].strCode = m_rows[i].survey->GetCodeText();
    return m_heights;
  }
  TYPE_MultiHeightOffsetMethodT GetMethod() const { return m_method; }
  size_t GetRow() const {
    return m_row > 0 && m_row < int(m_heights.size()) ? size_t(m_row) : 0;
  }  // 0: no other height

 private:
  struct RowS {
    LineT *height, *offset;
    Ptr<ABL::CommonSurveyModelC> survey;  // of the code line
    GUI::TextCtrlC* cutFill;
  };

  void AddRow(size_t i) {
    GUI::ComboLineFlexCtrlC* row = AddCtrl(std::make_unique<GUI::ComboLineFlexCtrlC>());
    const int id = 10 * int(i + 1);
    row->SetId(id + 9);  // the focus is reported by the row
    RowS parts;
    const auto place = [&](std::unique_ptr<LineT> line, int column) {
      line->SetId(id + column);
      line->SetCaption({});
      line->SetEmptyAllowed(true);
      if (i == 0) line->SetCtrlState(LineT::CS_FocusUnable);
      if (i > 0) m_onInput.Attach(line->GetSubject());
      return row->AddChild(std::move(line));
    };
    parts.height = place(std::make_unique<LineT>(LineT::IC_Distance), 0);
    parts.offset = place(std::make_unique<LineT>(LineT::IC_Distance), 1);
    parts.survey = new ABL::CommonSurveyModelC;
    place(ABL::ControlFactoryContainerC::Instance()->Create(ABL::LINE_CODE, parts.survey.Get()), 2);
    parts.cutFill = row->AddChild(std::make_unique<GUI::TextCtrlC>());
    m_rows.push_back(parts);
  }

  void OnInput(int event, int id) {
    if (id == 1 && event == GUI::CE_SelectionChanged) {
      m_method = TYPE_MultiHeightOffsetMethodT(m_from->GetComboBoxInputCtrl()->GetSelectedId());
      return Set(Get());
    }
    const size_t i = size_t(id / 10 - 1);
    const int column = id % 10;
    if (event != GUI::CE_EditEnd || id < 20 || i >= m_rows.size() || column > 1) return;
    LineT* line = column == 0 ? m_rows[i].height : m_rows[i].offset;
    if (line->GetValueInputCtrl()->IsEditCancelled()) return;
    m_heights = Get();
    if (line->IsEmpty())
      RemoveHeight(m_heights, i);
    else if (column == 0)
      ChangeHeight(m_heights, i, line->GetValueInputCtrl()->GetValue(), m_method);
    else
      ChangeHeightOffset(m_heights, i, line->GetValueInputCtrl()->GetValue(), m_method);
    RefreshControls();
    ShowClearKey();
  }

  void ShowClearKey() {
    GUI::ControllerC* owner = GetController();
    if (!owner) return;
    if (GetRow() && m_heights[GetRow()].bEnabled)
      owner->SetFunctionKey(GUI::FK4, HostText(HOST_Clear), owner);
    else
      owner->RemoveFunctionKey(GUI::FK4);
    owner->RefreshFunctionKeys();
  }

  SwiftMarkModelC& m_model;
  MultipleHeightsT m_heights;
  TYPE_MultiHeightOffsetMethodT m_method;
  int m_row = 0;
  LineT *m_measured = nullptr, *m_from = nullptr;
  std::vector<RowS> m_rows;
  OBS::ObserverC m_onInput{this, &PageC::OnInput};
};

MultipleHeightsControllerC::MultipleHeightsControllerC(SwiftMarkModelC& model, FirstT first)
    : m_model(model), m_first(std::move(first)) {
  SetTextApplId(KNM_APP_ID);
}
MultipleHeightsControllerC::~MultipleHeightsControllerC() = default;

void MultipleHeightsControllerC::OnInitController() {
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK3, HostText(HOST_Last), this);
  SetFunctionKey(GUI::FK5, Text(K_KNM_CLEAR_ALL), this);
  m_page = AddDialog(1, std::make_unique<PageC>(m_model), true);
  ControllerC::OnInitController();
}

// The design point may have been corrected.
void MultipleHeightsControllerC::OnReturned() {
  ControllerC::OnReturned();
  MultipleHeightsT heights = m_page->Get();
  SetFirstHeight(heights, m_first());
  m_page->Set(heights);
}

void MultipleHeightsControllerC::OnF1Pressed() {
  if (!m_page->ConfirmInput()) return;
  m_model.SetMultipleHeights(m_page->Get());
  m_model.SetMultiHeightOffsetMethod(m_page->GetMethod());
  StoreLastHeights(m_page->Get());
  Close(GUI::EC_KEY_CONT);
}
void MultipleHeightsControllerC::OnF3Pressed() {
  MultipleHeightsT heights = m_page->Get();
  LoadLastHeights(heights);
  m_page->Set(heights);
}
void MultipleHeightsControllerC::OnF4Pressed() {
  MultipleHeightsT heights = m_page->Get();
  if (!m_page->GetRow()) return;
  RemoveHeight(heights, m_page->GetRow());
  m_page->Set(heights);
}
void MultipleHeightsControllerC::OnF5Pressed() {
  MultipleHeightsT heights = m_page->Get();
  std::fill(heights.begin() + 1, heights.end(), TYPE_MultiHeightPoint());
  m_page->Set(heights);
}
}
