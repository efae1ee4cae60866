<?xml version="1.0" encoding="UTF-8"?>
<!-- A line for each point: id; easting; northing; height; code. A control point that was measured, too, has further lines, named
     id@number. Of any other point that was measured more than once they have the mean or, without one, the place that
     counts. A height alone has no easting and northing. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:output method="text" encoding="UTF-8"/>
  <xsl:key name="point" match="*[local-name()='CgPoint']" use="@oID"/>
  <xsl:key name="rough" match="*[local-name()='Point']
                                 [@class = 'navigated' or @class = 'estimated' or @class = 'indefinite']" use="@uniqueID"/>
  <!-- The stations of a levelling line lie on a map of their own. -->
  <xsl:key name="heightAlone" match="*[local-name()='Coordinates']
                                       [@originalCoordSysKind = 'Vertical' or
                                        (../@class = 'adjusted' and */*[local-name()='Grid']/@n = 0)]" use="../@uniqueID"/>
  <xsl:template match="/">
    <xsl:text>Id;Easting [m];Northing [m];Height [m];Code&#10;</xsl:text>
    <xsl:for-each select="//*[local-name()='CgPoint']
                          [@name = @oID or not(key('rough', @name) or
                           (@role = 'measured' and key('point', @oID)[not(@role or key('rough', @name)) or
                                                                    (@role = 'measured' and @name = @oID)]))]">
      <xsl:variable name="place" select="concat(normalize-space(text()), '  ')"/>
      <xsl:variable name="rest" select="substring-after($place, ' ')"/>
      <xsl:value-of select="concat(@name, ';')"/>
      <xsl:if test="not(key('heightAlone', @name))"><xsl:value-of select="substring-before($rest, ' ')"/></xsl:if>
      <xsl:text>;</xsl:text>
      <xsl:if test="not(key('heightAlone', @name))"><xsl:value-of select="substring-before($place, ' ')"/></xsl:if>
      <xsl:value-of select="concat(';', normalize-space(substring-after($rest, ' ')), ';', @code, '&#10;')"/>
    </xsl:for-each>
  </xsl:template>
</xsl:stylesheet>
