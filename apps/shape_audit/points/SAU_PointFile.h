#pragma once
#include "brannlib/jobs/GUIEx_GModelPersistence.h"
#include "brannlib/pickers/GUIEx_FileCombo.h"
#include "model/SAU_AppModel.h"

namespace SAU {
enum ImportResultT { IR_Done = 0, IR_Failed = 1, IR_Cancelled = 2, IR_NoData = 3, IR_CutOff = 4 };

// Points of a text file in one of the forms RS_FromPts, RS_FromXy and RS_FromYx. leftOut grows by the lines without
// coordinates. IR_CutOff: fewer lines than the file announces.
ImportResultT ReadPointFile(const StringC& path, int form, double factor, std::vector<Point>&, GUIEx::ProgressI*,
                            size_t* leftOut = nullptr);
void TellLeftOut(size_t lines);  // nothing when there are none

// The lines of a page that choose a file: its form, what to take from it, its unit, the device, the file. What was
// chosen last stands there again.
class FileLinesC {
 public:
  struct FormS {
    int form;
    unsigned text;
    const wchar_t* pattern;
    std::vector<std::pair<int, unsigned>> data;  // kinds of data with their texts; none: no choice
  };
  // firstItem: of the app's model, for form, unit, data, device and file. choiceKey, fileKey: what is remembered under.
  FileLinesC(GUI::StandardDialogC&, AppModel&, int firstItem, std::vector<FormS>, unsigned choiceKey, int fileKey);
  StringC GetPath() const;  // "": none is chosen
  int GetKind() const;      // of the data where there is a choice, else the form
  double GetFactor() const;
  void StoreChoice();

 private:
  void ShowForm();
  GUIEx::GModelPersistence GetItems() const;
  const FormS& GetForm() const;
  AppModel& m_model;
  const int m_firstItem;
  const std::vector<FormS> m_forms;
  const unsigned m_choiceKey;
  GUI::ComboLineCtrlC *m_form, *m_data, *m_unit;
  ABL::MemoryDeviceCtrlC* m_device;
  GUIEx::FileComboLineCtrlC* m_file;
  OBS::ObserverC m_formChanged{[this](int event, int) {
    if (event == GUI::CE_SelectionChanged) ShowForm();
  }};
};

// Reads the compared points from a file.
class PointsImporterController : public GUI::ControllerC {
 public:
  explicit PointsImporterController(AppModel&);
  const PointListS& GetPoints() const { return m_points; }
  void OnF1Pressed() override;

 private:
  std::unique_ptr<FileLinesC> m_lines;
  PointListS m_points;
};
}
