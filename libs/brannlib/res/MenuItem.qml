import QtQuick 2.15

// One entry of a numbered menu. The program sets the texts and the state; a touch sets focusedInQml.
Rectangle {
    id: entry
    property bool hasFocus: false
    property bool isEnabled: true
    property bool focusedInQml: false
    property string menuPosition
    property string menuItemText

    implicitHeight: 44
    readonly property real unit: Math.max(1, height / implicitHeight)  // texts grow with the window
    width: parent ? parent.width : implicitWidth
    color: hasFocus ? "#cfe3f7" : "white"
    border.color: "#c0c0c0"

    Text {
        id: number
        anchors { left: parent.left; leftMargin: 12 * entry.unit; verticalCenter: parent.verticalCenter }
        width: 28 * entry.unit
        text: entry.menuPosition
        textFormat: Text.PlainText
        font.pixelSize: 18 * entry.unit
        color: entry.isEnabled ? "#1f5f9f" : "#a0a0a0"
    }
    Text {
        anchors { left: number.right; right: parent.right; rightMargin: 12; verticalCenter: parent.verticalCenter }
        text: entry.menuItemText
        textFormat: Text.PlainText
        elide: Text.ElideRight
        font.pixelSize: 18 * entry.unit
        color: entry.isEnabled ? "black" : "#a0a0a0"
    }
    MouseArea {
        anchors.fill: parent
        enabled: entry.isEnabled
        onClicked: entry.focusedInQml = true
    }
}
