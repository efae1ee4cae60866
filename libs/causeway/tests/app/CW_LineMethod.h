#pragma once
#include "base/Std.h"
#include "causeway/method/CW_LayerMethod.h"

namespace CW {
// The values of a stake on or beside a single line.
class LineModelC : public LayerModelC {
 public:
  bool StorePointResult(const ODM::DbPointResultRefC&) override;
  bool StoreApplSettings() override;

 protected:
  void GetSetoutTypeName(ACS::DbHeaderAccessorC&) const override;
};

// Stakes the working line, or a place beside it.
class LineMethodC : public SetoutMethodI {
 public:
  LineMethodC();
  int CalcDesignPoint(bool dropLineInfo) override;
  int SetDefChainageToDefCoords() override;

 protected:
  struct PlaceS {
    RCL::DoubleC Offset, Height;  // in a section
  };
  LineMethodC(std::unique_ptr<InfoPageConfigC>, std::unique_ptr<MenuConfigC>);
  void CalcMethodResults() override;
  bool FindStation();                    // the section at the defined chainage; false: the road has none there
  GMP::LineC GetDefinedSection() const;  // that section; empty: there is none
  RCL::DoubleC GetOffsetAngle() const;   // from the alignment to the direction in which offsets count
  PlaceS GetPlace(const Ptr<RCL::SectionNodeC>&) const;  // with the shifts of the task; undefined: the line isn't there
  void StorePlace(int eastItem, const GMP::LineC& section, const PlaceS&);  // and in the two items behind
};
}
