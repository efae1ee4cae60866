#pragma once
#include "app/AppConfig.h"
#include "geometry/Cvt.h"

namespace VSC {
enum MethodT { METHOD_Entered = 0, METHOD_MeanHeight = 1, METHOD_PointHeight = 2 };
enum CoordTypeT { TYPE_Grid = 0, TYPE_Geodetic = 1 };

class ConfigModelC : public ABL::AppConfigModelC {
 public:
  ConfigModelC();

  bool displayCombinedScaleFactor = false;
  OBS::SubjectC& GetChangeSubject() { return m_changed; }  // Notify(1) when the user has been there

 private:
  OBS::SubjectC m_changed;
};

// What the user enters, kept from run to run: the items are the lines of the pages, by id.
class TerraScaleModelC : public GUI::GModelC {
 public:
  enum ItemT {
    MI_COORD_SYSTEM = 1,
    MI_SCALE_METHOD,
    MI_COORD_TYPE,
    MI_EASTING,
    MI_NORTHING,
    MI_LONGITUDE,
    MI_LATITUDE,
    MI_HEIGHT,
    MI_PROJECT_MEAN_HEIGHT,
    MI_GROUND_SCALE_FACTOR,
    MI_GROUND_PPM_FACTOR,  // factor - 1
    MI_SHIFT_GROUND_COORD,
    MI_EASTING_OFFSET,
    MI_NORTHING_OFFSET,
    MI_HEIGHT_OFFSET,
    MI_NEW_COORD_SYSTEM,
    MI_HOLD_SCALE_POINT = 21,
    MI_HOLD_LOCAL_SITE,
    MI_SITE_COORD_TYPE,
    MI_SITE_EASTING,
    MI_SITE_NORTHING,
    MI_SITE_LONGITUDE,
    MI_SITE_LATITUDE,
    MI_COMBINED_SCALE_FACTOR,  // 1 / ground factor
    MI_COMBINED_PPM_FACTOR
  };
  explicit TerraScaleModelC(ConfigModelC*);
  ConfigModelC& GetConfigModel() const { return *m_config; }
  double GetReal(ItemT) const;  // 0 for an empty item
  int GetChoice(ItemT) const;
  bool IsOn(ItemT) const;
  StringC GetText(ItemT) const;
  void SetGroundFactor(double);  // and its other three forms; one that cannot be used empties them

  // the chosen system, without what the ground system does not take over
  CVT::CoordSystemDefC system;
  bool heightOffsetAllowed = true;
  bool ppmInput = false;
  double holdShiftEasting = 0, holdShiftNorthing = 0;
  double lastGroundFactor = 0;  // that could be used; 0: none yet

  bool StoreLastSettings() const;
  void LoadLastSettings();

 private:
  Ptr<ConfigModelC> m_config;
};
}
