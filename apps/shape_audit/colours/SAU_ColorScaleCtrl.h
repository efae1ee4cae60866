#pragma once
#include "colours/SAU_ColorScale.h"
#include "gui/Controller.h"
#include "gui/Declarative.h"

namespace SAU {
// The scale as an upright bar with the values of its stops, and how many deviations lie in each part.
class ColorScaleCtrl : public GUI::DeclarativeCtrlC {
 public:
  ColorScaleCtrl();
  void SetColorScale(const ColorScale&);
  void SetHistogram(const Histogram&);

 private:
  void ShowTexts();
  ColorScale m_scale;
  OBS::ObserverC m_units{[this](int, int) { ShowTexts(); }};
};

// The scale lying, with a mark where one deviation is.
class ColorScaleHorizontalCtrl : public GUI::DeclarativeCtrlC {
 public:
  ColorScaleHorizontalCtrl();
  void SetColorScale(const ColorScale&);
  void SetValue(double);  // NaN: no mark

 protected:
  bool CanTakeFocus() const override { return false; }  // it comes and goes with the deviation

 private:
  ColorScale m_scale;
};

// Tab of the results and the sections.
class ColorScalePage : public GUI::ControllerC {
 public:
  ColorScalePage();
  bool CanRun(WhereToRunFlagT) const override;
  void Show(const ColorScale&, const Histogram&);

 private:
  ColorScaleCtrl* m_scale;
};
}
