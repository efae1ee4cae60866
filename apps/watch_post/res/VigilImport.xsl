<?xml version="1.0" encoding="UTF-8"?>
<!-- Each measurement as one line of text for the server:
     prism (16 places), easting, northing (15), height (12), local time (31), with a comma between them. Lines end with
     CR LF; the first five are a heading. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform" xmlns:w="urn:WatchPost-2.00"
                exclude-result-prefixes="w">
  <xsl:variable name="fileExt" select="'txt'"/>
  <xsl:variable name="fileDesc" select="'Measurements as text for the monitoring server'"/>
  <xsl:variable name="xmlVersion" select="'2.00'"/>
  <xsl:output method="text" encoding="UTF-8"/>
  <xsl:key name="point" match="w:Pnts/w:Pt" use="@id"/>
  <!-- Points without a height have no coordinates of their own there: where a prism stood first, and how far it has moved. -->
  <xsl:key name="first" match="w:MonitoringSet[@referencePoint = 'Design']/w:SetPnts/w:SetPt" use="@ptResId"/>
  <xsl:variable name="blanks" select="'                                        '"/>
  <xsl:variable name="line" select="'=============================================================================================='"/>
  <xsl:variable name="end" select="'&#13;&#10;'"/>

  <xsl:template match="/w:WatchPost">
    <xsl:value-of select="concat($line, $end)"/>
    <xsl:value-of select="concat('                       Linear units in metres, angular units in gons.', $end)"/>
    <xsl:value-of select="concat($line, $end)"/>
    <xsl:value-of select="concat('ID                       Easting        Northing       Height  Date/Time [yyyy-MM-dd HH:mm:ss]', $end)"/>
    <xsl:value-of select="concat(translate($line, '=', '-'), $end)"/>
    <xsl:for-each select="w:MonitoringResults/w:MonPt/w:DataSet/w:M">
      <xsl:variable name="point" select="key('point', @ptId)"/>
      <xsl:variable name="first" select="key('first', ../../@ptResId)[not($point/@e)]"/>
      <xsl:variable name="name" select="translate($point/@name, ',*', '__')"/>
      <xsl:value-of select="concat($name, substring($blanks, 1, 16 - string-length($name)), ',')"/>
      <xsl:call-template name="number"><xsl:with-param name="v" select="($point | $first)/@e + @incX * count($first)"/><xsl:with-param name="places" select="15"/></xsl:call-template>
      <xsl:call-template name="number"><xsl:with-param name="v" select="($point | $first)/@n + @incY * count($first)"/><xsl:with-param name="places" select="15"/></xsl:call-template>
      <xsl:call-template name="number"><xsl:with-param name="v" select="$point/@h"/><xsl:with-param name="places" select="12"/></xsl:call-template>
      <xsl:value-of select="concat(substring($blanks, 1, 12), translate(substring($point/@timeStamp, 1, 19), 'T', ' '), $end)"/>
    </xsl:for-each>
  </xsl:template>

  <xsl:template name="number">
    <xsl:param name="v"/>
    <xsl:param name="places"/>
    <xsl:variable name="text" select="format-number($v, '0.0000')"/>
    <xsl:value-of select="concat(substring($blanks, 1, $places - string-length($text)), $text, ',')"/>
  </xsl:template>
</xsl:stylesheet>
