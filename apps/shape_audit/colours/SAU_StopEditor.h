#pragma once
#include "colours/SAU_ColorScale.h"

namespace SAU {
// Changes the stops of a scale one at a time. A band of one colour needs a second stop at its lower end; that one is
// never shown and follows its neighbours.
class StopEditor {
 public:
  using StopsT = std::vector<ColorScale::Stop>;
  explicit StopEditor(StopsT);
  const StopsT& GetStops() const { return m_stops; }
  std::vector<size_t> GetShown() const;  // the highest first

  std::pair<double, double> GetRange(size_t) const;  // where the value of a stop may lie
  void SetValue(size_t, double);
  void SetColor(size_t, Rgb);
  bool HasBandBelow(size_t) const;      // one colour down to the next stop that is shown
  bool CanHaveBandBelow(size_t) const;  // the scale has room for its second stop
  void SetBandBelow(size_t, bool);
  size_t Insert(size_t above);  // between this stop and the next higher one; answers the new one
  void Remove(size_t);

 private:
  bool IsPartner(size_t) const;  // the second stop at the lower end of a band
  void Arrange();
  StopsT m_stops;
};
}
