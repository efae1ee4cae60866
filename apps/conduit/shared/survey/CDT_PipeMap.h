#pragma once
#include "map/MapCtrl.h"
#include "model/CDT_Pipe.h"

namespace CDT {
// The pipeline on a map: reference line, pipes between the welds, bends. What is selected names its item, and the menu
// shows the details of it. The map owns it.
class PipeMapC {
 public:
  using ShowT = std::function<void(const StringC& itemId)>;
  static PipeMapC* AddTo(GSV::GeospatialViewCtrlC&, PipelineModelC&, ShowT showDetails);
  void Update();                                                   // only what has changed since
  void DrawReference();                                            // anew
  void ShowFoot(const SDI::PositionC& grid, const PointResultS&);  // from a measured position to the reference line
  void HideFoot();

 private:
  friend class ItemDetailsCommandC;
  PipeMapC(GSV::GeospatialViewCtrlC&, PipelineModelC&, ShowT);
  struct LineS {
    GSV::CoordPntVecT way;
    StringC itemId;
    GSV::LineStyleT style;
  };
  using LinesT = std::map<std::string, LineS>;
  void AddWelds(LinesT&) const;
  void AddBends(LinesT&) const;
  StringC GetSelected() const;  // item id. "": none
  void OnSelection(int, int);
  void OnShown(int, int);
  GSV::AppDataManagerI* GetDrawing() const;

  GSV::GeospatialViewCtrlC& m_map;
  PipelineModelC& m_model;
  ShowT m_showDetails;
  std::map<std::string, std::pair<int, StringC>> m_drawn;  // item of the map, id of the pipe
  int m_reference = 0, m_foot = 0, m_extension = 0;
  OBS::ObserverC m_onSelection{this, &PipeMapC::OnSelection}, m_onShown{this, &PipeMapC::OnShown};
};

// Over the screen that a page or map belongs to. Tells when there is no such item.
void ShowItemDetails(GUI::ControllerC* page, PipelineModelC&, const StringC& itemId);
}
