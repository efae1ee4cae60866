import QtQuick 2.15

// The colours of deviations from high to low, the value of each stop, and beside them how many points lie in each part.
Item {
    id: ruler
    property string stops
    property string stopsTexts
    property string histogram
    implicitHeight: 260

    readonly property var stopList: stops ? JSON.parse(stops) : []
    readonly property var texts: stopsTexts.split("|")
    readonly property var classes: histogram ? JSON.parse(histogram) : []
    readonly property int most: classes.reduce(function (most, one) { return Math.max(most, one[1]) }, 1)
    // The stops whose texts have room, with the first and the last. Those of a hard edge share one.
    readonly property var labelled: stopList.reduce(function (shown, stop, i) {
        const fits = function (other) { return Math.abs(stopList[other][0] - stop[0]) * bar.height >= 14 }
        const last = stopList.length - 1
        return i === 0 || i === last || fits(shown[shown.length - 1]) && fits(last) ? shown.concat(i) : shown
    }, [])
    readonly property color ink: "#0c1014"
    readonly property int margin: 16

    Rectangle { anchors.fill: parent; color: "white" }

    Item {
        id: bar
        x: 110
        y: ruler.margin
        width: 56
        height: ruler.height - 2 * ruler.margin
        Repeater {
            model: Math.max(0, ruler.stopList.length - 1)
            Rectangle {
                readonly property var high: ruler.stopList[index] || [0, "white"]
                readonly property var low: ruler.stopList[index + 1] || high
                y: bar.height * high[0]
                width: bar.width
                height: bar.height * (low[0] - high[0])
                gradient: Gradient {
                    GradientStop { position: 0; color: high[1] }
                    GradientStop { position: 1; color: low[1] }
                }
            }
        }
        Rectangle {
            anchors.fill: parent
            color: "transparent"
            border.color: ruler.ink
        }
    }

    Repeater {
        model: ruler.stopList.length
        Text {
            // While a scale is replaced there may be fewer stops than texts
            readonly property real place: (ruler.stopList[index] || [0])[0]
            visible: ruler.labelled.indexOf(index) >= 0
            x: 4
            width: 98
            horizontalAlignment: Text.AlignRight
            y: bar.y + bar.height * place - height / 2
            text: ruler.texts[index] || ""
            font.pixelSize: 15
            color: ruler.ink
        }
    }

    Repeater {
        model: ruler.classes.length
        Item {
            readonly property var bin: ruler.classes[index] || [0, 0]
            readonly property int count: bin[1]
            x: bar.x + bar.width + 10
            y: bar.y + bar.height * bin[0] - 11
            height: 22
            Rectangle {
                width: Math.max(2, (ruler.width - parent.x - 80) * parent.count / ruler.most)
                height: parent.height
                color: "#0054a0"
                Text {
                    anchors { left: parent.right; leftMargin: 6; verticalCenter: parent.verticalCenter }
                    text: parent.parent.count
                    font.pixelSize: 15
                    color: ruler.ink
                }
            }
        }
    }
}
