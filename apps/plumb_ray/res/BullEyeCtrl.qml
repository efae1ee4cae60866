import QtQuick 2.15

// The prism from above, north up, with the reference in the middle. The rings follow the deviation.
Item {
    id: eye
    property int run: 0
    property double offsetX: 99999999
    property string offsetXStr
    property double offsetY: 99999999
    property string offsetYStr
    property double offsetZ: 99999999
    property string offsetZStr
    property double safeZone: -1
    property string scaleStr
    property double radioRoundWr: 0

    readonly property color ink: "#0c1014"
    readonly property color blue: "#0054a0"
    readonly property color good: "#1a7f37"
    readonly property color bad: "#c62828"
    readonly property bool hasValue: Math.abs(offsetX) < 999999 && Math.abs(offsetY) < 999999
    readonly property double deviation: hasValue ? Math.sqrt(offsetX * offsetX + offsetY * offsetY) : 0
    readonly property bool isOff: safeZone > 0 && deviation >= safeZone
    readonly property double ring: Math.max(20, Math.min(width, height - figures.height) / 2 - 26)

    // Of the outer ring: the smallest of 1, 2, 5, 10 ... millimetres that holds prism and tolerance. It is the document
    // that tells it.
    readonly property double radius: {
        var needed = Math.max(deviation, safeZone, 0.004) * 1.15
        var decade = Math.pow(10, Math.floor(Math.log(needed) / Math.LN10))
        return decade * (needed <= decade ? 1 : needed <= 2 * decade ? 2 : needed <= 5 * decade ? 5 : 10)
    }
    function tellRadius() { radioRoundWr = radius }
    onRadiusChanged: tellRadius()
    onRadioRoundWrChanged: tellRadius()

    Rectangle { anchors.fill: parent; color: "white" }

    Item {
        id: plan
        width: 2 * eye.ring
        height: width
        x: (eye.width - width) / 2
        y: (eye.height - figures.height - height) / 2 + 8

        Repeater {
            model: [1, 0.5]
            Rectangle {
                anchors.centerIn: parent
                width: plan.width * modelData
                height: width
                radius: width / 2
                color: "transparent"
                border { color: eye.ink; width: modelData === 1 ? 2 : 1 }
            }
        }
        Rectangle {
            visible: eye.safeZone > 0
            anchors.centerIn: parent
            width: plan.width * eye.safeZone / eye.radius
            height: width
            radius: width / 2
            color: eye.isOff ? "#22c62828" : "#221a7f37"
            border { color: eye.isOff ? eye.bad : eye.good; width: 2 }
        }
        Rectangle { anchors.centerIn: parent; width: plan.width; height: 1; color: eye.ink }
        Rectangle { anchors.centerIn: parent; width: 1; height: plan.height; color: eye.ink }
        Text {
            anchors { horizontalCenter: parent.horizontalCenter; bottom: parent.top }
            text: "N"
            font { pixelSize: 16; bold: true }
            color: eye.ink
        }
        Text {
            anchors { left: parent.right; leftMargin: -plan.width * 0.12; top: parent.bottom; topMargin: -plan.height * 0.12 }
            text: eye.scaleStr
            font.pixelSize: 14
            color: eye.ink
        }
        Rectangle {
            visible: eye.hasValue
            width: 16
            height: 16
            radius: 8
            x: plan.width / 2 * (1 + eye.offsetX / eye.radius) - 8
            y: plan.height / 2 * (1 - eye.offsetY / eye.radius) - 8
            color: eye.safeZone > 0 ? (eye.isOff ? eye.bad : eye.good) : eye.blue
        }
    }

    Row {
        id: figures
        anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter; bottomMargin: 6 }
        height: 34
        spacing: 22
        Text {
            text: (!eye.hasValue ? "" : eye.offsetX < 0 ? "\u2190 " : "\u2192 ") + eye.offsetXStr
            font { pixelSize: 20; bold: true }
            color: eye.ink
        }
        Text {
            text: (!eye.hasValue ? "" : eye.offsetY < 0 ? "\u2193 " : "\u2191 ") + eye.offsetYStr
            font { pixelSize: 20; bold: true }
            color: eye.ink
        }
        Text {
            text: (Math.abs(eye.offsetZ) >= 999999 ? "" : eye.offsetZ < 0 ? "\u25bc " : "\u25b2 ") + eye.offsetZStr
            font.pixelSize: 20
            color: eye.ink
        }
    }
}
