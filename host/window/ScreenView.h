#pragma once
#include <QElapsedTimer>
#include <QTouchEvent>
#include <QWidget>
#include <deque>

#include "Layout.h"

namespace WND {
class DocumentsC;

// The screen of the controller: shows the host's screen and turns touches, wheel and keys into input for it. Nothing is
// carried out here: whoever drives the host takes the input and runs it when the host is idle.
class ScreenViewC : public QWidget {
 public:
  explicit ScreenViewC(QWidget* parent = nullptr);
  ~ScreenViewC() override;
  // The host's screen has changed: drawn anew at the next opportunity.
  void Refresh();

  // ---- Input for the host

  // Called when there is something to take.
  std::function<void()> onInput;
  // The oldest one that nobody has taken yet.
  std::optional<InputT> TakeInput();
  // Input that comes from elsewhere in the window.
  void AddInput(InputT);
  // During long work: drops all input. True when the cancel key was among it.
  bool TakeCancel();

  // ---- For scripts and tests

  // 800 x 480 pixels at scale 1, whatever the size of the window.
  QImage GetPicture(double scale = 1);
  // Where to touch what says so, in pixels of the widget. Null: it isn't in sight, or can't be touched.
  QPoint GetPlaceOf(const QString& text);

 protected:
  void paintEvent(QPaintEvent*) override;
  void resizeEvent(QResizeEvent*) override;
  void mousePressEvent(QMouseEvent*) override;
  void mouseMoveEvent(QMouseEvent*) override;
  void mouseReleaseEvent(QMouseEvent*) override;
  void wheelEvent(QWheelEvent*) override;
  void keyPressEvent(QKeyEvent*) override;
  void keyReleaseEvent(QKeyEvent*) override;
  void timerEvent(QTimerEvent*) override;
  bool event(QEvent*) override;
  bool focusNextPrevChild(bool) override { return false; }  // Tab is the host's

 private:
  const LayoutC& GetLayout();
  void ShowDocuments();
  QSize GetLogicalSize() const;
  double GetScale() const;
  QPoint ToScreen(QPointF) const;
  void Press(QPoint, quint64 time);  // milliseconds, of any beginning
  void Move(QPoint);
  void Release(QPoint);
  void Drag(QPoint to);
  void Scroll(int pixels);
  QPoint GetPlace(const QEventPoint&) const;
  void TouchWithOne(const QTouchEvent&);
  void TouchWithSeveral(const QList<QEventPoint>& fingers, quint64 time);
  void Draw(const QEventPoint&, quint64 time);
  void Pinch(QPoint middle, double spread);
  void MoveFocus(int step);
  bool PressAnywhere(const QKeyEvent&);
  bool PressToMove(const QKeyEvent&);
  bool PressInMenu(int key);
  bool PressInChoices(int key, const QString& text);
  bool EndChoice(bool taken);

  std::unique_ptr<LayoutC> m_layout;
  ViewStateT m_state;
  std::deque<InputT> m_inputs;
  std::unique_ptr<DocumentsC> m_documents;
  struct PressT {
    QPoint at, last;
    GUI::CtrlC* ctrl = nullptr;  // may be gone by the next event: only Act may touch it
    QRect rect;
    bool isMap = false, isList = false, moved = false, isDown = false;
    quint64 time = 0;
    const GUI::BaseDialogC* page = nullptr;
    bool isQuick = false;
  } m_press;
  struct PinchT {
    QPoint middle;
    double spread;
  };
  std::optional<PinchT> m_pinch;
  int m_longPress = 0;
  bool m_cancel = false;
  int m_pen = 0;                    // the finger that draws
  std::pair<int, QPoint> m_beside;  // the one that came down last, and where
};
}
