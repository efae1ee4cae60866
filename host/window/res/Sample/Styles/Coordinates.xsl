<?xml version="1.0" encoding="UTF-8"?>
<!-- A line for each point: id; easting; northing; height; code. Of one that was measured more than once it has the mean; an
     estimated place only when there is no other. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="text" encoding="UTF-8"/>
  <xsl:key name="point" match="*[local-name()='CgPoint']" use="@oID"/>
  <xsl:key name="estimated" match="*[local-name()='Point'][@class = 'estimated']" use="@uniqueID"/>
  <xsl:template match="/">
    <xsl:text>Id;Easting;Northing;Height;Code&#10;</xsl:text>
    <xsl:for-each select="//*[local-name()='CgPoint']
                          [not(@role = 'measured' and key('point', @oID)[not(@role or key('estimated', @name))])]
                          [not(key('estimated', @name) and key('point', @oID)[not(key('estimated', @name))])]">
      <xsl:variable name="isMean" select="not((@role and not(key('estimated', @oID))) or
                                              key('point', @oID)[@role = 'control point'])"/>
      <xsl:variable name="place" select="concat(normalize-space(text()), '  ')"/>
      <xsl:variable name="rest" select="substring-after($place, ' ')"/>
      <xsl:choose>
        <xsl:when test="$isMean"><xsl:value-of select="@oID"/></xsl:when>
        <xsl:otherwise><xsl:value-of select="@name"/></xsl:otherwise>
      </xsl:choose>
      <xsl:value-of select="concat(';', substring-before($rest, ' '), ';', substring-before($place, ' '), ';')"/>
      <xsl:value-of select="concat(normalize-space(substring-after($rest, ' ')), ';', @code, '&#10;')"/>
    </xsl:for-each>
  </xsl:template>
</xsl:stylesheet>
