<?xml version="1.0" encoding="UTF-8"?>
<!-- An e-archive invoice. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:include href="common.xsl"/>
  <xsl:variable name="title">e-ARŞİV FATURA</xsl:variable>
  <xsl:template name="content">
    <xsl:call-template name="head">
      <xsl:with-param name="from" select="cac:AccountingSupplierParty/cac:Party"/>
      <xsl:with-param name="to" select="cac:AccountingCustomerParty/cac:Party"/>
      <xsl:with-param name="fromLabel">SATICI</xsl:with-param>
      <xsl:with-param name="toLabel">SAYIN</xsl:with-param>
    </xsl:call-template>
    <xsl:call-template name="pricedLines"/>
    <xsl:call-template name="totals"/>
    <xsl:call-template name="notes"/>
    <xsl:if test="cac:Delivery/cac:CarrierParty">
      <h2>İNTERNET SATIŞI</h2>
      <table class="facts">
        <xsl:call-template name="fact"><xsl:with-param name="label">Ödeme Şekli</xsl:with-param><xsl:with-param name="of" select="cac:PaymentMeans/cbc:PaymentMeansCode"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Taşıyıcı</xsl:with-param><xsl:with-param name="of" select="cac:Delivery/cac:CarrierParty"/></xsl:call-template>
        <xsl:call-template name="fact"><xsl:with-param name="label">Gönderim Tarihi</xsl:with-param><xsl:with-param name="of" select="cac:Delivery/cac:Despatch/cbc:ActualDespatchDate"/></xsl:call-template>
      </table>
    </xsl:if>
    <p class="small">e-Arşiv izni kapsamında elektronik ortamda oluşturulmuştur.</p>
  </xsl:template>
</xsl:stylesheet>
