#pragma once
#include "geometry/Types.h"
#include "job/Points.h"

// A layer of fill is measured at the same places before and after each pass of the roller. A level is one such round.
namespace RLK {
struct PlaceC {  // local grid, metres; NaN: unknown
  double north = GMP::NaN(), east = GMP::NaN(), height = GMP::NaN();
};
double GetHorizontalDistance(const PlaceC&, const PlaceC&);  // NaN when one of them is unknown

struct SettlementC {               // NaN: no value
  double heightDiff = GMP::NaN();  // metres since the level before; positive when the surface has gone down
  double ratio = GMP::NaN();       // its share of all settlement since level 0, in percent
};

struct PointC {
  int m_nLevelIndex = -1;
  ODM::DbTechnicalPointRefC m_oTpRef;
  PlaceC m_oPosition;
  SettlementC settlement;
};

class PointFamilyC {  // one place of a layer with its measurements, at most one for each level
 public:
  StringC name;           // id of the point of level 0
  uint32_t uniqueId = 0;  // within its layer, from 1 on
  int mapId = -1;         // of its symbol
  std::vector<PointC> points;
  const PointC* GetPointAtLevel(int level) const;  // null: not measured
  void AddPoint(const PointC&);                    // takes the place of one of the same level
  bool DeletePoint(int level);
};

struct LevelC {
  SettlementC mean;
};

class LayerC {
 public:
  StringC name;
  double timeStamp = 0;
  std::vector<PointFamilyC> families;
  std::vector<LevelC> levels;

  int GetSelectedLevelIndex() const { return int(levels.size()) - 1; }  // always the last one
  size_t CountPointFamiliesAtLevel(int level) const;
  bool IsLevelComplete(int level) const { return CountPointFamiliesAtLevel(level) == families.size(); }
  int GetLastMeasuredLevel() const;  // -1: none
  size_t GetNextNumber() const;      // of the point that is measured next on the selected level
  PointFamilyC* FindPointFamilyByUniqueId(uint32_t);
  PointFamilyC* FindPointFamilyByMapId(int);
  const PointFamilyC* FindPointFamilyByName(const StringC&) const;
  uint32_t GetFreeUniqueId() const;
  void ComputeLevelValues();  // means of all levels
};
}
