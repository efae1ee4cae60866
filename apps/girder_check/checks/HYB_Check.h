#pragma once
#include "HYB_Texts.h"
#include "brannlib/jobs/GUIEx_GModelQvbPersistence.h"
#include "map/HYB_GsvCanvas.h"

namespace HYB {
enum HowT {
  HOW_Compare,           // the user chooses columns and sees the result
  HOW_ChooseAndMeasure,  // he chooses a line or plane, then measures points beside it
  HOW_Measure            // he measures at once, and chooses on the same page
};

// A check is a row of this table. Questions, pages, verdict and records are the engine's.
struct CheckT {
  TaskT Task;
  HowT How;
  TextTokenT Title, Help, ResultTitle, Description;  // of the page where he chooses, of the results

  struct ColumnT {
    TextTokenT Caption, Prompt;
  };
  std::vector<ColumnT> Columns;  // those the user chooses
  SourceT Source;
  int SelectionMode = 1;      // one column too many is tapped: 1 the first one gives way, 2 the last one
  unsigned FeatureKinds = 0;  // lines or areas of the design that may take the place of the columns
  bool CanBeTapped = false;   // a point on the map counts as measured

  const wchar_t* Record;            // application record
  const char* PointRole = nullptr;  // role of the point result; null: the results go into the application record
  struct FieldT {
    int Item;
    const char* Name;
    int Unit = 1;
  };
  std::vector<FieldT> Fields;
  std::vector<FieldT> Choice = {};  // what is chosen the next time again, in the settings of the job

  struct LineT {
    int Item = 0;  // 0: the next lines have a frame of their own
    TextTokenT Caption = {};
  };
  std::vector<LineT> Layout;
  // Numbers that the user enters on the results page. Those that follow the column are taken from it when it changes.
  struct InputT {
    int Item;
    bool FollowsColumn;
  };
  std::vector<InputT> Inputs = {};

  // Pairs of items; a delta without a value is not judged. The texts take each delta with its tolerance, in this order.
  struct VerdictT {
    int Delta, Tolerance;
  };
  std::vector<VerdictT> Verdicts = {};
  TextTokenT Warning = {};
  std::vector<TextTokenT> WarningDetails = {};

  double (*GetToleranceFor)(double size);     // metres
  bool (*Compute)(const CheckT&, AppModel&);  // writes deltas, foot and tolerances. False: not computable
  void (*Draw)(const AppModel&, GsvCanvas&, bool withResult);
  void (*AddValues)(const AppModel&, GUIEx::GModelQvbPersistence&) = nullptr;  // fields that are no items
};
const CheckT* FindCheck(TaskT);
StringC GetFeatureCaption(const CheckT&);  // what it takes from the design

constexpr const wchar_t* RECORD_SETTINGS = L"GirderChkSettings";

// ---- What the rows are made of

struct RowsC {
  static std::vector<CheckT> MakeComparisons(), MakeMeasured();
};
bool IsWithin(const AppModel&, const CheckT::VerdictT&);
double GetTenMillimetres(double);
// A place as three fields, NAME_E, NAME_N and NAME_H; what is missing is left out.
void AddPlace(GUIEx::GModelQvbPersistence&, const std::string& name, const Point&, bool withHeight = true);
// A point of the measuring job by reference, another one by its name.
void AddPoint(const AppModel&, GUIEx::GModelQvbPersistence&, const char* field, const Column&);

// Three points of a plane, chosen or the corners of a triangular area. False: they give none.
bool ReadPlane(const AppModel&, std::array<Point, 3>&);
}
