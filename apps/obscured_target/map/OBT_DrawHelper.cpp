#include "map/OBT_DrawHelper.h"

#include "OBT_Texts.h"

namespace OBT {
namespace {
GSV::CoordPntC ToMap(const RodPointC& point) { return {point.place.north, point.place.east, point.place.height}; }
}

DrawHelperC::DrawHelperC(GSV::GeospatialViewCtrlC& map, OBTModelC* model)
    : m_map(map), m_model(*model), m_modelEvents(this, &DrawHelperC::OnModelEvent) {
  m_modelEvents.Attach(m_model.GetRodSubject());
}

GSV::AppDataManagerI& DrawHelperC::Manager() { return *m_map.GetViewAppDataManager(GSV::GSV_Plan); }

void DrawHelperC::OnModelEvent(int event, int) {
  if (event != MDL_RodsCleared && event != MDL_RodsChanged) return;
  Manager().BeginUpdate();
  if (event == MDL_RodsCleared) {
    RemoveAllItems();
  } else {
    DrawReflectors();
    DrawHiddenPoints();
    DrawRodLines();
  }
  Manager().EndUpdate();
}

void DrawHelperC::DrawReflectors() {
  const RodContainerC& rods = m_model.GetRodContainer();
  for (size_t i = 0; i < ELEMENT_Auxiliary; ++i) {
    const Ptr<RodC> rod = rods.GetRod(i);
    for (size_t r = 0; r < m_elements[i].reflectors.size(); ++r) {
      const Ptr<RodPointC> point = rod ? rod->GetPoint(r) : nullptr;
      DrawPoint(m_elements[i].reflectors[r], point.Get(), GSV::SYM_MeasuredPoint, {});
    }
  }
}

void DrawHelperC::DrawHiddenPoints() {
  const RodContainerC& rods = m_model.GetRodContainer();
  const bool result = m_model.method == METHOD_Rod;  // else the tips lie on the auxiliary rod
  for (size_t i = 0; i < ELEMENT_Auxiliary; ++i) {
    const Ptr<RodC> rod = rods.GetRod(i);
    DrawPoint(m_elements[i].hidden, rod ? &rod->GetHiddenPoint() : nullptr,
              result ? GSV::SYM_Flag : GSV::SYM_ComputedPoint, result ? Text(V_OBT_NEW_POINT) : StringC());
  }
  DrawPoint(m_elements[ELEMENT_Auxiliary].hidden,
            rods.GetRodCount() < 2 ? nullptr : &rods.GetAuxiliaryRod().GetHiddenPoint(), GSV::SYM_Flag,
            Text(V_OBT_NEW_POINT));
}

void DrawHelperC::DrawRodLines() {
  const RodContainerC& rods = m_model.GetRodContainer();
  for (size_t i = 0; i < ELEMENT_Auxiliary; ++i) DrawRodLine(m_elements[i].line, rods.GetRod(i).Get(), GSV::LS_Solid);
  DrawRodLine(m_elements[ELEMENT_Auxiliary].line, rods.GetRodCount() < 2 ? nullptr : &rods.GetAuxiliaryRod(),
              GSV::LS_Dot);
}

void DrawHelperC::DrawRodLine(int& item, const RodC* rod, GSV::LineStyleT style) {
  Remove(item);
  const Ptr<RodPointC> r1 = rod ? rod->GetPoint(0) : nullptr, r2 = rod ? rod->GetPoint(1) : nullptr;
  if (!r1 || !r2 || !r1->IsValid() || !r2->IsValid() || !rod->GetHiddenPoint().IsValid()) return;
  const std::array line{ToMap(*r1), ToMap(*r2), ToMap(rod->GetHiddenPoint())};
  item = Manager().AddLine({line.begin(), line.end()}, style, "black", 0);
}

void DrawHelperC::DrawPoint(int& item, const RodPointC* point, GSV::SymbolT symbol, const StringC& label) {
  if (!point || !point->IsValid())
    Remove(item);
  else if (item < 0)
    item = Manager().AddPoint(ToMap(*point), symbol, label, 0);
  else
    Manager().UpdateAppData(item, ToMap(*point));
}

void DrawHelperC::Remove(int& item) {
  if (item != -1 && Manager().RemoveAppData(item)) item = -1;
}

void DrawHelperC::RemoveAllItems() {
  for (RodMapElementC& element : m_elements) {
    Remove(element.line);
    Remove(element.hidden);
    for (int& reflector : element.reflectors) Remove(reflector);
  }
}
}
