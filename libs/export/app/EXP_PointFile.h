#pragma once
#include "brannlib/files/IO_StreamWriter.h"
#include "export/app/EXP_BaseController.h"

namespace EXP {
// The simplest exporter: a text file to which an app writes the points of a job one by one. The page is there already;
// its title is text 1 of the app.
class PointFileC : public BaseApplicationC {
 public:
  PointFileC(int appId, const StringC& extension);  // of the file, without its dot

  // The place: metres in the grid of the job, x easting, y northing. A missing height is NaN, which WriteReal leaves
  // out.
  virtual void WritePoint(IO::StreamWriterC& file, const StringC& pointId, const GMP::Point3DC& place) = 0;

  Ptr<BaseModelC> CreateModel() override;
  std::unique_ptr<BaseControllerC> CreateController() override;

 private:
  const int m_appId;
  const StringC m_extension;
};
}
