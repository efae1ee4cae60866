#include "editors/WPX_Segments.h"

#include "WPX_Texts.h"
#include "app/SettingsPage.h"
#include "gui/Message.h"
#include "gui/TabbedDialog.h"
#include "sets/WPX_PositionSetModel.h"

namespace WPX {
namespace {
using BoxT = GUI::MessageDialogC;
constexpr int MSG_Hint = 9999, MOST_BY_HAND = 100, PAGE_Map = 1;

// Of the map's menu, for the current length.
class TickCommand : public GSV::ContextMenuCommandI {
 public:
  TickCommand(SegmentsEditorCtl& editor, bool tick) : m_editor(editor), m_tick(tick) {}
  bool CanExecute() override {
    m_editor.TakePressed();
    return m_editor.IsTicked() != m_tick;
  }
  bool Execute() override {
    m_editor.Tick(m_tick);
    return true;
  }

 private:
  SegmentsEditorCtl& m_editor;
  const bool m_tick;
};
}

// ---- How they are made

SegmentSettingsCtl::SegmentSettingsCtl(std::shared_ptr<MonitoringSet> set, unsigned key) : m_set(std::move(set)) {
  SegmentDefinition& segments = m_set->Segments;
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_POINTGRP_EDIT));
  auto page = std::make_unique<ABL::SettingsPageC>();
  page->AddRemark(Text(L_WPX_SEGS_HELP));
  auto* creation = page->AddChoice(Text(P_WPX_SEGS_METHOD),
                                   {{SegmentDefinition::SC_AllPairs, Text(DM_WPX_SEGS_METHOD_ALL)},
                                    {SegmentDefinition::SC_Prefix, Text(DM_WPX_SEGS_METHOD_PREFIX)},
                                    {SegmentDefinition::SC_Selected, Text(DM_WPX_SEGS_METHOD_LIST)}},
                                   segments.Creation);
  auto* prefix = page->AddText(Text(P_WPX_SEGS_PREFIX), 64, segments.Prefix);
  page->ShowWhile(
      prefix, [creation] { return creation->GetComboBoxInputCtrl()->GetSelectedId() == SegmentDefinition::SC_Prefix; });
  m_page = AddDialog(1, std::move(page), true);
  SetFunctionKey(GUI::FK1, HostText(key), this);
  SetFunctionKey(GUI::FK4, Text(K_WPX_SEGS_SEGMENTS), this);
}

void SegmentSettingsCtl::OnShown() { FollowAndTell(*m_set); }

void SegmentSettingsCtl::OnF1Pressed() {
  m_page->UpdateData();
  Close(GUI::EC_KEY_CONT);
}

void SegmentSettingsCtl::OnF4Pressed() {
  m_page->UpdateData();
  SegmentDefinition segments = m_set->Segments;
  const bool isReadable = segments.Rebuild(m_set->Positions);
  if (segments.Segments.empty()) {
    GUI::ShowMessage(BoxT::MT_Warning, MSG_Hint, Text(isReadable ? M_WPX_SEGS_WRN_NO_SEGMENTS : M_PATTERN_UNREADABLE));
    return;
  }
  QTN_ASSERT(Run(1, [&] { return std::make_unique<SegmentsEditorCtl>(segments, m_set); }));
}

void SegmentSettingsCtl::OnActiveControllerClosed(int id, int result) {
  ControllerC::OnActiveControllerClosed(id, result);
  const auto* editor = dynamic_cast<SegmentsEditorCtl*>(GetController(id));
  if (editor && result == GUI::EC_KEY_CONT) m_set->Segments = editor->GetDefinition();
  RemoveController(id);
}

// ---- The lengths themselves

SegmentsEditorCtl::SegmentsEditorCtl(const SegmentDefinition& definition, std::shared_ptr<MonitoringSet> set)
    : m_definition(definition), m_set(std::move(set)) {
  SetTextApplId(WPX_APP_ID);
  SetTitle(Text(T_WPX_SEGS_SEGMENTS_CREATOR));
  const std::vector<StringC> titles{Text(MD_WPX_SEGS_SEGMENT_ID), Text(MD_WPX_SEGS_SEGMENT_LENGTH)};
  m_table =
      GetTabbedDialog()->AddPage(std::make_unique<TablePage>(titles, std::vector<std::vector<int>>{{0, 1}}, IsByHand()),
                                 Text(TT_WPX_SEGS_SEGMENTS));
  std::vector<TablePage::RowT> rows;
  for (const SegmentPtr& segment : m_definition.Segments)
    rows.push_back({segment->GetName(), ToText(segment->GetLength(), GUI::ComboLineCtrlC::IC_Distance)});
  m_table->SetRows(rows);
  for (size_t i = 0; i < m_definition.Segments.size(); ++i) m_table->Tick(int(i), m_definition.Segments[i]->Enabled);

  auto* page = GetTabbedDialog()->AddPage(std::make_unique<GSV::GeospatialViewDialogC>(), HostText(HOST_Map));
  m_map = page->GetGsvCtrl();
  m_canvas.Attach(*m_map);
  m_onTapped.Attach(m_map->GetSelection()->GetSubject());
  if (IsByHand()) {
    m_map->AddContextMenuItem(std::make_unique<TickCommand>(*this, true), Text(CM_WPX_SEGS_SELECT), 1);
    m_map->AddContextMenuItem(std::make_unique<TickCommand>(*this, false), Text(CM_WPX_SEGS_UNSELECT), 2);
  }
  ShowKeys();
}

void SegmentsEditorCtl::TakePressed() {
  for (const GSV::ItemT& item : m_map->GetPressedItems())
    if (item.GetObjectType() == GSV::OT_AppData && m_canvas.FindSegment(int(item.GetUniqueId())))
      return OnTapped(int(item.GetUniqueId()), GSV::OT_AppData);
}

bool SegmentsEditorCtl::IsTicked() const { return m_table->IsTicked(m_table->GetSelected()); }

void SegmentsEditorCtl::Tick(bool on) {
  m_table->Tick(m_table->GetSelected(), on);
  Draw();
}

void SegmentsEditorCtl::TickAll(bool on) {
  for (int row = 0; row < int(m_definition.Segments.size()); ++row) m_table->Tick(row, on);
  m_table->RefreshControls();
}
void SegmentsEditorCtl::OnSHF4Pressed() { TickAll(true); }
void SegmentsEditorCtl::OnSHF5Pressed() { TickAll(false); }

void SegmentsEditorCtl::Draw() {
  m_canvas.Clear();
  m_canvas.AddSetPositions(*m_set);
  for (size_t i = 0; i < m_definition.Segments.size(); ++i)
    m_canvas.AddSegment(m_definition.Segments[i], m_table->IsTicked(int(i)) ? "black" : COLOUR_Pale);
  m_canvas.SelectSegment(m_definition.Segments[size_t(m_table->GetSelected())]);
}

void SegmentsEditorCtl::OnTabChange(int newPage, int oldPage) {
  TabbedControllerC::OnTabChange(newPage, oldPage);
  if (newPage == PAGE_Map) {
    Draw();
    m_map->ZoomToAppData();
  }
  ShowKeys();
}

void SegmentsEditorCtl::ShowKeys() {
  const bool onMap = GetTabbedDialog()->GetActivePage() == PAGE_Map;
  const int row = m_table->GetSelected();
  SetFunctionKey(GUI::FK1, HostText(HOST_Continue), this);
  SetFunctionKey(GUI::FK2, HostText(HOST_Previous), this, onMap && row > 0);
  SetFunctionKey(GUI::FK3, HostText(HOST_Next), this, onMap && row + 1 < int(m_definition.Segments.size()));
  if (IsByHand() && !onMap) {
    SetFunctionKey(GUI::SHFK4, HostText(HOST_All), this);
    SetFunctionKey(GUI::SHFK5, HostText(HOST_None), this);
  } else {
    RemoveFunctionKey(GUI::SHFK4);
    RemoveFunctionKey(GUI::SHFK5);
  }
  RefreshFunctionKeys();
}

void SegmentsEditorCtl::Step(int by) {
  m_table->Select(m_table->GetSelected() + by);
  m_canvas.SelectSegment(m_definition.Segments[size_t(m_table->GetSelected())]);
  ShowKeys();
}
void SegmentsEditorCtl::OnF2Pressed() { Step(-1); }
void SegmentsEditorCtl::OnF3Pressed() { Step(1); }

void SegmentsEditorCtl::OnTapped(int id, int kind) {
  const SegmentPtr segment = kind == GSV::OT_AppData ? m_canvas.FindSegment(id) : nullptr;
  if (!segment) return;
  const auto found = std::ranges::find(m_definition.Segments, segment);
  m_table->Select(int(found - m_definition.Segments.begin()));
  m_canvas.SelectSegment(segment);
  ShowKeys();
}

void SegmentsEditorCtl::OnF1Pressed() {
  if (IsByHand()) {
    int count = 0;
    for (int row = 0; row < int(m_definition.Segments.size()); ++row) count += m_table->IsTicked(row);
    if (count > MOST_BY_HAND) {
      GUI::ShowMessage(BoxT::MT_Warning, MSG_Hint, WPX_APP_ID, M_WPX_SEGS_MAX_COUNT, BoxT::MBR_Ok, -1, MOST_BY_HAND);
      return;
    }
    // Copies: the set's own stay as they were until it takes these over.
    for (size_t i = 0; i < m_definition.Segments.size(); ++i) {
      m_definition.Segments[i] = std::make_shared<Segment>(*m_definition.Segments[i]);
      m_definition.Segments[i]->Enabled = m_table->IsTicked(int(i));
    }
  }
  Close(GUI::EC_KEY_CONT);
}
}
