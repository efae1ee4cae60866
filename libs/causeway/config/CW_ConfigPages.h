#pragma once
#include "app/SettingsPage.h"
#include "base/Std.h"
#include "causeway/config/CW_ConfigModels.h"
#include "causeway/config/CW_InfoPageConfig.h"
#include "screens/SurveyPages.h"

namespace CW {
// A page over items of the settings; each line has the number of its item. What was changed is noted as EventT.
class ConfigPageC : public ABL::SettingsPageC {
 public:
  ConfigPageC(RoadConfigModelC& config, std::set<int>& changes) : m_config(config), m_changes(changes) {}
  GUI::CheckBoxCtrlC* AddCheckItem(int item, const StringC& text);
  GUI::ComboLineCtrlC* AddChoiceItem(int item, const StringC& caption, const ChoicesT&);
  GUI::ComboLineCtrlC* AddLengthItem(int item, const StringC& caption, double low, double high);
  GUI::ComboLineCtrlC* AddNumberItem(int item, const StringC& caption, double low, double high, int decimals);
  // A point of a job, by its id
  template <class LineT>
  LineT* AddPointItem(int item, const StringC& caption, std::unique_ptr<LineT> line) {
    LineT* const added = AddOwnLine(
        caption, std::move(line), [=, this](LineT& point) { point.SetPointId(Get<StringC>(item)); },
        [=, this](LineT& point) { Set(item, point.GetPointId()); });
    added->SetId(item);
    added->SetEmptyAllowed(true);
    return added;
  }

 private:
  template <class T>
  T Get(int item) const {
    T value{};
    m_config.GetItemVal(item, value);
    return value;
  }
  template <class T>
  void Set(int item, const T& value) {
    if (value == Get<T>(item)) return;
    QTN_ASSERT(m_config.SetItemVal(item, value));
    NoteChange(item);
  }
  void NoteChange(int item);
  RoadConfigModelC& m_config;
  std::set<int>& m_changes;
};

// Which pages there are depends on application, kind of set-out and instrument.
std::unique_ptr<ConfigPageC> MakeGeneralPage(RoadConfigModelC&, std::set<int>& changes);
std::unique_ptr<ConfigPageC> MakeGraphicsPage(RoadConfigModelC&, std::set<int>& changes);
std::unique_ptr<ConfigPageC> MakeQualityPage(RoadConfigModelC&, std::set<int>& changes);
std::unique_ptr<ConfigPageC> MakeHeightsPage(RoadConfigModelC&, std::set<int>& changes);
std::unique_ptr<ConfigPageC> MakeDesignPage(RoadConfigModelC&, std::set<int>& changes, bool withChords);
std::unique_ptr<ConfigPageC> MakeTpsPage(RoadConfigModelC&, std::set<int>& changes);

// What the sixteen lines of the information page show, and which survey page stands beside it. F3 edits that one, F4
// empties all lines, SHIFT F5 brings the standard back.
class EditMaskDialogC : public ABL::SettingsPageC {
 public:
  EditMaskDialogC(RoadConfigModelC&, InfoPageConfigC&, std::set<int>& changes);
  void OnF3Pressed() override;
  void OnF4Pressed() override;
  void OnSHF5Pressed() override;
  void RefreshControls() override;
  void UpdateData() override;

 private:
  void SetLines(const std::function<int(unsigned short)>& getItem);
  void UpdateMaskKey();
  InfoPageConfigC& m_page;
  GUI::CheckBoxCtrlC* m_shows;
  ABL::DisplayMaskCtrlC* m_mask;
  std::array<GUI::ComboLineCtrlC*, InfoPageConfigC::LINE_COUNT> m_lines{};
  OBS::ObserverC m_onMask;
};
}
