#include "layers/SAU_TunnelPoints.h"

#include "SAU_Texts.h"
#include "brannlib/files/IO_Files.h"
#include "brannlib/files/IO_ReplaceFile.h"
#include "design/Scan.h"
#include "gui/Menu.h"
#include "model/SAU_AppModel.h"
#include "model/SAU_Messages.h"
#include "points/SAU_PointCloud.h"
#include "sections/SAU_Section.h"

namespace SAU {
namespace {
void AddPoints(SIO::PtsWriterC& file, const std::vector<Point>& chain) {
  constexpr double spacing = 0.2;
  const auto add = [&](const Point& p) { file.Add(p.x, p.y, p.z); };
  for (size_t i = 1; i < chain.size(); ++i) {
    const Point way = chain[i] - chain[i - 1];
    const double length = Length(way);
    for (int k = 0; k * spacing < length; ++k) add(chain[i - 1] + k * spacing / length * way);
  }
  if (!chain.empty()) add(chain.back());
}
}

bool WriteTunnelPoints(const TunnelLayer& tunnel) {
  constexpr double step = 0.5;
  constexpr int decimals = 3;
  const Ptr<SectionsModel> places(new SectionsModel);
  places->Line = tunnel.GetAlignment();
  const auto limits = places->Line ? places->GetLimits() : std::nullopt;
  if (!limits) return false;
  auto [from, to] = tunnel.GetRange();
  if (to - from < 0.001) from = limits->first, to = limits->last;
  places->SetItemVal(MI_SecStartDist, from);
  places->SetItemVal(MI_SecEndDist, to);
  const auto range = places->GetRange();
  if (!range) return false;
  const StringC name =
      StringC::Formatted(L"A-%s_L-%s_CH%.0f-%.0f", places->Line->GetName(), tunnel.GetName(), from, to);
  IO::ReplaceFileC file(
      IO::Path::Combine(IO::Utils::GetSpecialFolderPath(IO::F_Data), IO::Path::NormalizeFileName(name) + L".pts"));
  SIO::PtsWriterC points(file.GetPath().ToPath(), decimals);
  for (const double distance : GetStations(range->from, range->to, step)) {
    const auto place = places->GetPlace(distance, false);
    if (!place) continue;
    for (const auto& chain : tunnel.GetCrossSection(place->origin)) AddPoints(points, chain);
  }
  return QTN::isSuccess(points.Close()) && file.Commit();
}

DesignToolsController::DesignToolsController(std::shared_ptr<const TunnelLayer> tunnel)
    : m_tunnel(std::move(tunnel)), m_chosen([this](int event, int) {
        constexpr int MSG_NotWritten = 8007;
        if (event != GUI::CE_MenuChosen) return;
        if (!WriteTunnelPoints(*m_tunnel)) Warn(MSG_NotWritten, Text(M_SAU_FILE_NOT_WRITTEN));
        Close(GUI::EC_KEY_CONT);
      }) {
  SetTitle(L"Design tools");
  auto menu = std::make_unique<GUI::GraphMenuDialogC>();
  menu->AddItem({}, {}, L"Create PTS file", L"Calculate & export points to file", nullptr, 1);
  m_chosen.Attach(menu->GetSubject());
  AddDialog(1, std::move(menu), true);
}
}
