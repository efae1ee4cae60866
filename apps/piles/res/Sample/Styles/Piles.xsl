<?xml version="1.0" encoding="UTF-8"?>
<!-- What was staked and what was checked of the piles: a line for each. Metres, degrees; measured minus design -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="text" encoding="UTF-8"/>
  <xsl:key name="point" match="*[local-name()='CgPoint']" use="@name"/>
  <xsl:template match="/">
    <xsl:text>Point;Pile;Along [m];Across [m];Height [m];Peg distance [m]&#10;</xsl:text>
    <xsl:for-each select="//*[local-name()='AppRecord'][@name='PilesStakeRes' or @name='PilesStakePegRes'][@pntRef]">
      <xsl:value-of select="concat(key('point', @pntRef)/@oID, ';')"/>
      <xsl:call-template name="text"><xsl:with-param name="field" select="'DsgPileName'"/></xsl:call-template>
      <!-- The record of a peg has the way that is left to it. -->
      <xsl:call-template name="length">
        <xsl:with-param name="field" select="'ActLonDif'"/>
        <xsl:with-param name="sign" select="1 - 2 * (@name='PilesStakePegRes')"/>
      </xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'ActTrvDif'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'ActHgtDif'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'DefDistRefPeg'"/></xsl:call-template>
      <xsl:text>&#10;</xsl:text>
    </xsl:for-each>
    <xsl:text>&#10;Result;Pile;Easting [m];Northing [m];Height [m];Diameter [m];Along [m];Across [m];Direction [°];Difference [°];Inclination [°];Difference [°]&#10;</xsl:text>
    <xsl:for-each select="//*[local-name()='AppRecord'][@name='PilesCheckRes'][*[@name='TopCentreRef']/@value != '']">
      <xsl:call-template name="text"><xsl:with-param name="field" select="'PileResultId'"/></xsl:call-template>
      <xsl:call-template name="text"><xsl:with-param name="field" select="'DsgPileName'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopCentreX'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopCentreY'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopCentreZ'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopDiameter'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopActLonDif'"/></xsl:call-template>
      <xsl:call-template name="length"><xsl:with-param name="field" select="'TopActTrvDif'"/></xsl:call-template>
      <xsl:call-template name="angle"><xsl:with-param name="field" select="'ActDirection'"/></xsl:call-template>
      <xsl:call-template name="angle"><xsl:with-param name="field" select="'ActDirectionDif'"/></xsl:call-template>
      <xsl:call-template name="angle"><xsl:with-param name="field" select="'ActInclination'"/></xsl:call-template>
      <xsl:call-template name="angle"><xsl:with-param name="field" select="'ActInclinatDif'"/></xsl:call-template>
      <xsl:text>&#10;</xsl:text>
    </xsl:for-each>
  </xsl:template>

  <!-- A field that the record lacks stays empty. -->
  <xsl:template name="text">
    <xsl:param name="field"/>
    <xsl:value-of select="concat(*[@name=$field]/@value, ';')"/>
  </xsl:template>
  <xsl:template name="length">
    <xsl:param name="field"/>
    <xsl:param name="sign" select="1"/>
    <xsl:if test="*[@name=$field]"><xsl:value-of select="format-number($sign * *[@name=$field]/@value, '0.000')"/></xsl:if>
    <xsl:text>;</xsl:text>
  </xsl:template>
  <xsl:template name="angle">
    <xsl:param name="field"/>
    <xsl:if test="*[@name=$field]">
      <xsl:value-of select="format-number(*[@name=$field]/@value * 57.29577951308232, '0.00')"/>
    </xsl:if>
    <xsl:text>;</xsl:text>
  </xsl:template>
</xsl:stylesheet>
