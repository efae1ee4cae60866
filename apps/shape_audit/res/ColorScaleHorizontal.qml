import QtQuick 2.15

// The colours of deviations from low to high, with a mark where one deviation is.
Item {
    id: ruler
    property string stops
    property double value: 0.1
    property string valueColor

    readonly property var stopList: stops ? JSON.parse(stops) : []
    readonly property color ink: "#0c1014"
    implicitHeight: 34
    readonly property real unit: height / implicitHeight  // in a small window the mark is not cut off

    Item {
        id: bar
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: 8 * ruler.unit }
        height: 12 * ruler.unit
        Repeater {
            model: Math.max(0, ruler.stopList.length - 1)
            Rectangle {
                readonly property var high: ruler.stopList[index] || [0, "white"]
                readonly property var low: ruler.stopList[index + 1] || high
                x: bar.width * (1 - low[0])
                width: bar.width * (low[0] - high[0])
                height: bar.height
                gradient: Gradient {
                    orientation: Gradient.Horizontal
                    GradientStop { position: 0; color: low[1] }
                    GradientStop { position: 1; color: high[1] }
                }
            }
        }
    }
    Rectangle {
        visible: !isNaN(ruler.value)
        width: 14 * ruler.unit
        height: width
        radius: width / 2
        x: bar.x + bar.width * (1 - ruler.value) - radius
        anchors { bottom: bar.top; bottomMargin: -3 * ruler.unit }
        color: ruler.valueColor ? ruler.valueColor : "transparent"
        border { color: ruler.ink; width: 1 }
    }
}
