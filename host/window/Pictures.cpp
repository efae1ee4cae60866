#include "Pictures.h"

#include <QPainter>
#include <QPixmapCache>
#include <QSvgRenderer>

#include "gui/Menu.h"

namespace WND {
namespace {
namespace fs = std::filesystem;
constexpr std::string_view SCALE = "$SCALEFACTOR$";

fs::path FindVector(std::string name) {
  for (const std::string& part : {'_' + std::string(SCALE), std::string(SCALE)}) {
    if (const auto at = name.find(part); at != std::string::npos) name.erase(at, part.size());
  }
  return fs::path(name).replace_extension(".svg");
}

QImage Draw(const fs::path& file, QSize size) {
  QSvgRenderer drawing(QString::fromStdString(file.string()));
  if (!drawing.isValid()) return {};
  const QSize fitted = drawing.defaultSize().scaled(size, Qt::KeepAspectRatio);
  QImage image(fitted, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  drawing.render(&painter);
  return image;
}

// What an app lacks may lie under the same name among the host's pictures: <resources>/0/ in place of
// <resources>/<app>/.
fs::path FindShared(const fs::path& file) {
  const fs::path host = GUI::GetAppResourceUrl(0, StringC()).ToPath().parent_path();
  const fs::path inside = file.lexically_relative(host.parent_path());
  if (inside.empty() || *inside.begin() == "..") return {};
  return host / inside.lexically_relative(*inside.begin());
}

QImage Load(std::string name, QSize size) {
  std::error_code error;
  const fs::path vector = FindVector(name);
  for (const fs::path& file : {vector, FindShared(vector)}) {
    if (fs::is_regular_file(file, error)) return Draw(file, size);
  }
  if (const auto at = name.find(SCALE); at != std::string::npos) name.replace(at, SCALE.size(), "2X");
  const QImage image(QString::fromStdString(name));
  return image.isNull() ? image : image.scaled(size, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}
}

QPixmap LoadPicture(const StringC& url, QSize size, double scale) {
  if (url.IsEmpty() || size.isEmpty()) return {};
  const std::string name = url.ToUtf8();
  const QSize pixels = size * scale;
  std::error_code error;
  const auto written = fs::last_write_time(name, error).time_since_epoch().count();  // some are drawn every second
  const QString key = QString::fromStdString(name + '|' + std::to_string(pixels.width()) + 'x' +
                                             std::to_string(pixels.height()) + '|' + std::to_string(written));
  QPixmap picture;
  if (QPixmapCache::find(key, &picture)) return picture;
  picture = QPixmap::fromImage(Load(name, pixels));
  picture.setDevicePixelRatio(scale);
  QPixmapCache::insert(key, picture);
  return picture;
}

QPixmap LoadIcon(int entry, QSize size, double scale) {
  return LoadPicture(GUI::GetAppResourceUrl(entry, L"Icon.svg"), size, scale);
}
}
