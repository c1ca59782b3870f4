<?xml version="1.0" encoding="UTF-8"?>
<!-- The answer to an invoice, or the system's answer to an envelope. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:include href="common.xsl"/>
  <xsl:variable name="title">
    <xsl:choose>
      <xsl:when test="*/cac:DocumentResponse/cac:Response/cbc:ResponseCode = 'S_APR'">SİSTEM YANITI</xsl:when>
      <xsl:otherwise>UYGULAMA YANITI</xsl:otherwise>
    </xsl:choose>
  </xsl:variable>
  <xsl:template name="content">
    <xsl:call-template name="head">
      <xsl:with-param name="from" select="cac:SenderParty"/>
      <xsl:with-param name="to" select="cac:ReceiverParty"/>
    </xsl:call-template>
    <xsl:for-each select="cac:DocumentResponse">
      <h2>YANIT</h2>
      <table class="facts">
        <xsl:call-template name="fact"><xsl:with-param name="label">Belge</xsl:with-param><xsl:with-param name="of" select="cac:DocumentReference"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Belge Türü</xsl:with-param><xsl:with-param name="of" select="cac:DocumentReference/cbc:DocumentType"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Yanıt</xsl:with-param><xsl:with-param name="of" select="cac:Response/cbc:ResponseCode"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Açıklama</xsl:with-param><xsl:with-param name="of" select="cac:Response/cbc:Description"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Durum Kodu</xsl:with-param><xsl:with-param name="of" select="cac:LineResponse/cac:Response/cbc:ResponseCode"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Durum</xsl:with-param><xsl:with-param name="of" select="cac:LineResponse/cac:Response/cbc:Description"/></xsl:call-template>
      </table>
    </xsl:for-each>
    <xsl:call-template name="notes"/>
  </xsl:template>
</xsl:stylesheet>
