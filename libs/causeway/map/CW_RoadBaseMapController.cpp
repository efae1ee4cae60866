#include "causeway/map/CW_RoadBaseMapController.h"

namespace CW {
RoadBaseMapControllerC::RoadBaseMapControllerC(int mapDialogId)
    : m_dialog(AddDialog(mapDialogId, std::make_unique<GSV::GeospatialViewDialogC>(), true)) {}
}
