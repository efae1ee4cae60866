#pragma once
#include "files/WHK_LayoutFile.h"
#include "survey/WHK_BaseModel.h"

namespace WHK {
enum StakeoutSourceT {
  SS_None = 0,
  SS_Computed = 1,    // by the line or the grid
  SS_LayoutFile = 2,  // the office has set it
  SS_Coordinates = 3  // the user has typed it
};

// A stake, and the way to it. NaN: not known.
struct LayoutDataC {
  StakeNumberS previous{GK_Receiver, GMP::NaN(), GMP::NaN()};  // stored last
  StakeNumberS defined{GK_Receiver, GMP::NaN(), GMP::NaN()};
  double defOffInline = 0, defOffCross = 0;  // the stake stands beside its number

  StakeoutSourceT source = SS_None;
  GMP::Point3DC stakeoutPt;
  double layoutDist = GMP::NaN(), layoutHz = GMP::NaN();  // from the instrument, on the ground

  // ---- From where the reflector is

  StakeNumberS actual{GK_Receiver, GMP::NaN(), GMP::NaN()};
  double actOffCross = GMP::NaN();                                 // from the line
  double deltaDist = GMP::NaN(), deltaHz = GMP::NaN();             // still to go, still to turn
  double deltaOffInline = GMP::NaN(), deltaOffCross = GMP::NaN();  // still to go on the ground
};

// Finds the stakes of a line or a grid.
class LayoutModelC : public BaseModelC {
 public:
  explicit LayoutModelC(ConfigModelC&);
  const LayoutI& GetLayout() const { return *GetConfigModel().parameters.layout; }
  LayoutDataC& GetLayoutData() { return m_data; }
  const LayoutDataC& GetLayoutData() const { return m_data; }

  // The id of a stake: its line, then its point with four digits or more.
  StringC FormatPointId(const StakeNumberS&) const;

  // False: there is no such stake, and nothing is left to measure to.
  bool ComputeDefStakeoutValues();
  void SetStakeoutPoint(const GMP::Point3DC&);  // of the defined number, by its coordinates
  void ComputeActStakeoutValues();

  // Asks when the point is too far off, or nobody knows how far. record: what the file says about it. False: it is not
  // stored.
  bool CheckLayoutTolerances(StringC& record) const;
  void SetStaked();       // kept for the next start
  bool LoadCfgSetData();  // false: nothing was ever staked

 private:
  bool StoreCfgSetData() const;
  void LookFromStation();
  LayoutFileC m_file;
  LayoutDataC m_data;
};

// 12.5 has one, 12.25 and 12.125 have two.
int GetDecimalCount(double);
}
