#pragma once
#include <QTimer>
#include <map>

#include "Layout.h"

class QMetaProperty;
class QQuickWidget;

namespace WND {
class ScreenViewC;

// The QML documents of a page, each drawn over the place of its control. Values of the control go into the properties
// of its root; what the document changes goes back.
class DocumentsC {
 public:
  explicit DocumentsC(ScreenViewC&);
  ~DocumentsC();
  // covered: where something lies over the page
  void Show(const std::vector<LayoutC::DocumentT>&, const QRect& content, const QRegion& covered, double scale);
  void Paint(QPainter&);  // as they are now: for a picture of the page
  // What a finger has touched, as a mouse says it; in pixels of the view. False: the document is not in sight.
  bool Click(const GUI::DeclarativeCtrlC*, QPoint at);
  // The height that a document asks for by its implicitHeight, in pixels of the screen. 0: it takes what the page
  // leaves.
  static int GetOwnHeight(const StringC& url);

 private:
  struct DocumentT;
  void Load(DocumentT&, GUI::DeclarativeCtrlC&);
  bool TakeChange(GUI::DeclarativeCtrlC&, int index, const QMetaProperty&);
  ScreenViewC& m_view;
  std::map<const GUI::DeclarativeCtrlC*, std::unique_ptr<DocumentT>> m_documents;
};
}
