<?xml version="1.0" encoding="UTF-8"?>
<!-- What all six sheets share. Each gives its "title" and its "content". -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
    xmlns:cac="urn:oasis:names:specification:ubl:schema:xsd:CommonAggregateComponents-2"
    xmlns:cbc="urn:oasis:names:specification:ubl:schema:xsd:CommonBasicComponents-2" exclude-result-prefixes="cac cbc">
  <xsl:output method="html" encoding="UTF-8" doctype-system="about:legacy-compat" indent="no"/>
  <xsl:decimal-format name="tr" decimal-separator="," grouping-separator="." NaN=""/>

  <xsl:template match="/">
    <html lang="tr">
      <head>
        <title><xsl:value-of select="concat($title, ' ', */cbc:ID)"/></title>
        <style>
          body { font: 11px/1.4 Inter, Arial, sans-serif; color: #111; background: #fff; max-width: 190mm; margin: 8px auto }
          h1 { font-size: 20px; margin: 0 0 6px }
          h2 { font-size: 10px; color: #555; margin: 12px 0 3px; border-bottom: 1px solid #999; break-after: avoid }
          table { border-collapse: collapse; width: 100% }
          td, th { vertical-align: top; text-align: left; padding: 2px 4px }
          tr { break-inside: avoid }
          .sides > tbody > tr > td { width: 50%; padding: 0 }
          .sides > tbody > tr > td + td { padding-left: 24px }
          .facts th { font-weight: normal; color: #555; width: 40% }
          .lines { margin: 12px 0 }
          .lines th, .lines td { border: 1px solid #999 }
          .lines th { background: #eee }
          .number { text-align: right; white-space: nowrap }
          .small { font-size: 9px; color: #444 }
          .sums { break-inside: avoid }
          .sums th { font-weight: normal; text-align: right }
          .sums td { width: 1% }
          .due th, .due td { font-weight: bold; font-size: 13px; border-top: 1px solid #111 }
          td { overflow-wrap: break-word }
          body > div[style] { transform: scale(0.8) } /* a viewer's watermark stays on the paper */
        </style>
      </head>
      <body>
        <xsl:for-each select="*"><xsl:call-template name="content"/></xsl:for-each>
      </body>
    </html>
  </xsl:template>

  <!-- Values -->

  <xsl:template match="*" mode="value"><xsl:value-of select="."/></xsl:template>
  <xsl:template match="*[contains(local-name(), 'Date')] | cbc:Date" mode="value">
    <xsl:value-of select="concat(substring(., 9, 2), '.', substring(., 6, 2), '.', substring(., 1, 4))"/>
  </xsl:template>
  <xsl:template match="*[contains(local-name(), 'Time')]" mode="value"><xsl:value-of select="substring(., 1, 8)"/></xsl:template>
  <xsl:template match="cbc:Percent | cbc:CalculationRate" mode="value">
    <xsl:if test="self::cbc:Percent">%</xsl:if>
    <xsl:value-of select="format-number(., '#.##0,######', 'tr')"/>
  </xsl:template>
  <xsl:template match="*[@currencyID]" mode="value" priority="1">
    <xsl:choose>
      <xsl:when test="self::cbc:PriceAmount"><xsl:value-of select="format-number(., '#.##0,00######', 'tr')"/></xsl:when>
      <xsl:otherwise><xsl:value-of select="format-number(., '#.##0,00', 'tr')"/></xsl:otherwise>
    </xsl:choose>
    <xsl:choose>
      <xsl:when test="@currencyID = 'TRY' or @currencyID = 'TRL'">&#160;TL</xsl:when>
      <xsl:otherwise>&#160;<xsl:value-of select="@currencyID"/></xsl:otherwise>
    </xsl:choose>
  </xsl:template>
  <xsl:template match="*[@unitCode]" mode="value" priority="1">
    <xsl:variable name="names">|C62 Adet|NIU Adet|KGM kg|GRM g|MGM mg|26 ton|TNE ton|LTR lt|MLT ml|MTR m|CMT cm|MMT mm|KTM km|MTK m²|MTQ m³|DAY Gün|MON Ay|ANN Yıl|HUR Saat|D61 Dakika|PA Paket|BX Kutu|PK Koli|SET Takım|PR Çift|DZN Düzine|KWH kWh|</xsl:variable>
    <xsl:variable name="name" select="substring-before(substring-after($names, concat('|', @unitCode, ' ')), '|')"/>
    <xsl:value-of select="concat(format-number(., '#.##0,########', 'tr'), '&#160;', $name, @unitCode[not($name)])"/>
  </xsl:template>

  <xsl:template name="fact">
    <xsl:param name="label"/>
    <xsl:param name="of"/>
    <xsl:if test="$of[normalize-space()]">
      <tr>
        <th><xsl:value-of select="$label"/></th>
        <td><xsl:for-each select="$of[normalize-space()]"><div><xsl:apply-templates select="." mode="value"/></div></xsl:for-each></td>
      </tr>
    </xsl:if>
  </xsl:template>

  <!-- The head of the page: two parties at the left, what the document is at the right -->

  <xsl:template name="head">
    <xsl:param name="from"/>
    <xsl:param name="to"/>
    <xsl:param name="fromLabel" select="'GÖNDEREN'"/>
    <xsl:param name="toLabel" select="'ALICI'"/>
    <table class="sides"><tbody><tr>
      <td>
        <xsl:apply-templates select="$from" mode="party"><xsl:with-param name="label" select="$fromLabel"/></xsl:apply-templates>
        <xsl:apply-templates select="$to" mode="party"><xsl:with-param name="label" select="$toLabel"/></xsl:apply-templates>
        <xsl:apply-templates select="cac:BuyerCustomerParty/cac:Party" mode="party"><xsl:with-param name="label" select="'SATIN ALAN'"/></xsl:apply-templates>
        <xsl:apply-templates select="cac:SellerSupplierParty/cac:Party" mode="party"><xsl:with-param name="label" select="'SATICI'"/></xsl:apply-templates>
        <xsl:apply-templates select="cac:TaxRepresentativeParty" mode="party"><xsl:with-param name="label" select="'ARACI KURUM'"/></xsl:apply-templates>
      </td>
      <td>
        <h1><xsl:value-of select="$title"/></h1>
        <table class="facts">
          <xsl:call-template name="fact"><xsl:with-param name="label">Belge No</xsl:with-param><xsl:with-param name="of" select="cbc:ID"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Tarih</xsl:with-param><xsl:with-param name="of" select="cbc:IssueDate"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Saat</xsl:with-param><xsl:with-param name="of" select="cbc:IssueTime"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Senaryo</xsl:with-param><xsl:with-param name="of" select="cbc:ProfileID"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Tipi</xsl:with-param><xsl:with-param name="of" select="cbc:*[contains(local-name(), 'TypeCode')]"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Özelleştirme No</xsl:with-param><xsl:with-param name="of" select="cbc:CustomizationID"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Sipariş</xsl:with-param><xsl:with-param name="of" select="cac:OrderReference"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">İrsaliye</xsl:with-param><xsl:with-param name="of" select="cac:DespatchDocumentReference"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">İlgili Belge</xsl:with-param><xsl:with-param name="of" select="cac:BillingReference/*"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Sözleşme, Teşvik Belgesi</xsl:with-param><xsl:with-param name="of" select="cac:ContractDocumentReference"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Dönem</xsl:with-param><xsl:with-param name="of" select="cac:InvoicePeriod/cbc:StartDate | cac:InvoicePeriod/cbc:EndDate"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Son Ödeme Tarihi</xsl:with-param><xsl:with-param name="of" select="(cac:PaymentMeans | cac:PaymentTerms)[cbc:PaymentDueDate][last()]/cbc:PaymentDueDate"/></xsl:call-template>
          <xsl:call-template name="fact"><xsl:with-param name="label">Döviz Kuru</xsl:with-param><xsl:with-param name="of" select="cac:PricingExchangeRate/cbc:CalculationRate"/></xsl:call-template>
        </table>
        <xsl:if test="cbc:UUID"><div class="small">ETTN: <xsl:value-of select="cbc:UUID"/></div></xsl:if>
        <xsl:if test="self::*[local-name() = 'Invoice' or local-name() = 'CreditNote' or local-name() = 'DespatchAdvice']"><div id="karekod"></div></xsl:if>
      </td>
    </tr></tbody></table>
  </xsl:template>

  <xsl:template match="cac:*[contains(local-name(), 'Reference')]" mode="value" priority="2">
    <xsl:value-of select="cbc:ID"/>
    <xsl:for-each select="cbc:IssueDate"> (<xsl:apply-templates select="." mode="value"/>)</xsl:for-each>
  </xsl:template>

  <xsl:template match="*" mode="party">
    <xsl:param name="label"/>
    <h2><xsl:value-of select="$label"/></h2>
    <xsl:variable name="name" select="cac:PartyName/cbc:Name[normalize-space()]"/>
    <xsl:for-each select="$name | cac:PartyLegalEntity[not($name)]/cbc:RegistrationName"><div><b><xsl:value-of select="."/></b></div></xsl:for-each>
    <xsl:for-each select="cac:Person[not(cbc:FirstName = $name and cbc:FamilyName = $name)]"><div><b><xsl:apply-templates select="." mode="value"/></b></div></xsl:for-each>
    <div><xsl:apply-templates select="cac:PostalAddress" mode="value"/></div>
    <xsl:for-each select="cac:Contact/cbc:Telephone[normalize-space()]"><div>Tel: <xsl:value-of select="."/></div></xsl:for-each>
    <xsl:for-each select="(cbc:WebsiteURI | cac:Contact/cbc:ElectronicMail)[normalize-space()]"><div><xsl:value-of select="."/></div></xsl:for-each>
    <xsl:for-each select="cac:PartyTaxScheme/cac:TaxScheme/cbc:Name[normalize-space()]"><div>Vergi Dairesi: <xsl:value-of select="."/></div></xsl:for-each>
    <xsl:for-each select="cac:PartyIdentification/cbc:ID"><div><xsl:value-of select="concat(@schemeID, ': ', .)"/></div></xsl:for-each>
  </xsl:template>

  <xsl:template match="cac:Person | cac:DriverPerson" mode="value">
    <xsl:value-of select="normalize-space(concat(cbc:FirstName, ' ', cbc:MiddleName, ' ', cbc:FamilyName[not(. = ../cbc:FirstName)]))"/>
    <xsl:for-each select="cbc:NationalityID"> (<xsl:value-of select="."/>)</xsl:for-each>
  </xsl:template>
  <xsl:template match="cac:PostalAddress | cac:DeliveryAddress" mode="value">
    <xsl:value-of select="normalize-space(concat(cbc:StreetName, ' ', cbc:BuildingName, ' ', cbc:BuildingNumber, ' ', cbc:Room))"/>
    <div><xsl:value-of select="normalize-space(concat(cbc:PostalZone, ' ', cbc:CitySubdivisionName, ' ', cbc:CityName, ' ', cac:Country/cbc:Name))"/></div>
  </xsl:template>
  <xsl:template match="cac:CarrierParty" mode="value">
    <xsl:value-of select="normalize-space(concat(cac:PartyName/cbc:Name, ' ', cac:Person/cbc:FirstName, ' ', cac:Person/cbc:FamilyName))"/>
    <xsl:for-each select="cac:PartyIdentification/cbc:ID"> (<xsl:value-of select="."/>)</xsl:for-each>
  </xsl:template>

  <!-- Lines -->

  <xsl:template name="item">
    <td class="number"><xsl:value-of select="cbc:ID"/></td>
    <td>
      <xsl:value-of select="cac:Item/cbc:Name"/>
      <xsl:for-each select="(cac:Item/cbc:Description | cac:Item/cac:SellersItemIdentification/cbc:ID | cbc:Note)[normalize-space()]">
        <div class="small"><xsl:value-of select="."/></div>
      </xsl:for-each>
      <xsl:for-each select="cac:Item/cac:AdditionalItemIdentification/cbc:ID"><div class="small"><xsl:value-of select="concat(@schemeID, ': ', .)"/></div></xsl:for-each>
      <xsl:for-each select="cac:Delivery//cbc:RequiredCustomsID"><div class="small">GTİP: <xsl:value-of select="."/></div></xsl:for-each>
      <xsl:for-each select="cac:Delivery/cac:DeliveryTerms/cbc:ID"><div class="small">Teslim Şartı: <xsl:value-of select="."/></div></xsl:for-each>
    </td>
  </xsl:template>

  <xsl:template name="cell">
    <xsl:param name="of"/>
    <td class="number"><xsl:for-each select="$of"><div><xsl:apply-templates select="." mode="value"/></div></xsl:for-each></td>
  </xsl:template>

  <xsl:template match="cac:TaxSubtotal" mode="name">
    <xsl:variable name="scheme" select="cac:TaxCategory/cac:TaxScheme"/>
    <xsl:choose>
      <xsl:when test="parent::cac:WithholdingTaxTotal">KDV Tevkifatı <xsl:value-of select="$scheme/cbc:TaxTypeCode"/></xsl:when>
      <xsl:when test="$scheme/cbc:TaxTypeCode = '0015'">KDV</xsl:when>
      <xsl:when test="normalize-space($scheme/cbc:Name)"><xsl:value-of select="$scheme/cbc:Name"/></xsl:when>
      <xsl:otherwise>Vergi <xsl:value-of select="$scheme/cbc:TaxTypeCode"/></xsl:otherwise>
    </xsl:choose>
    <xsl:for-each select="cbc:Percent"> (<xsl:apply-templates select="." mode="value"/>)</xsl:for-each>
  </xsl:template>

  <xsl:template name="pricedLines">
    <table class="lines">
      <thead><tr>
        <th>No</th><th>Mal, Hizmet</th><th class="number">Miktar</th><th class="number">Birim Fiyat</th>
        <th class="number">İskonto, Artırım</th><th class="number">Vergiler</th><th class="number">Tutar</th>
      </tr></thead>
      <xsl:for-each select="cac:InvoiceLine | cac:CreditNoteLine">
        <tr>
          <xsl:call-template name="item"/>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:InvoicedQuantity | cbc:CreditedQuantity"/></xsl:call-template>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cac:Price/cbc:PriceAmount"/></xsl:call-template>
          <td class="number">
            <xsl:for-each select="cac:AllowanceCharge[cbc:Amount != 0]">
              <div><xsl:if test="normalize-space(cbc:ChargeIndicator) = 'true' or cbc:ChargeIndicator = 1">+</xsl:if><xsl:apply-templates select="cbc:Amount" mode="value"/></div>
              <div class="small" style="white-space: normal"><xsl:value-of select="cbc:AllowanceChargeReason"/></div>
            </xsl:for-each>
          </td>
          <td class="number">
            <xsl:for-each select="(cac:TaxTotal | cac:WithholdingTaxTotal)/cac:TaxSubtotal">
              <div><xsl:apply-templates select="cbc:TaxAmount" mode="value"/></div>
              <div class="small" style="white-space: normal"><xsl:apply-templates select="." mode="name"/></div>
            </xsl:for-each>
          </td>
          <xsl:call-template name="cell"><xsl:with-param name="of" select="cbc:LineExtensionAmount"/></xsl:call-template>
        </tr>
      </xsl:for-each>
    </table>
  </xsl:template>

  <!-- Totals -->

  <xsl:template name="sum">
    <xsl:param name="label"/>
    <xsl:param name="of"/>
    <xsl:if test="$of">
      <tr><th><xsl:value-of select="$label"/></th><td class="number"><xsl:apply-templates select="$of" mode="value"/></td></tr>
    </xsl:if>
  </xsl:template>

  <xsl:template match="cac:TaxSubtotal" mode="sum">
    <tr>
      <th>
        <xsl:apply-templates select="." mode="name"/>
        <xsl:for-each select="cbc:TaxableAmount"><span class="small">, matrah <xsl:apply-templates select="." mode="value"/></span></xsl:for-each>
      </th>
      <td class="number"><xsl:apply-templates select="cbc:TaxAmount" mode="value"/></td>
    </tr>
  </xsl:template>

  <xsl:template name="totals">
    <xsl:variable name="total" select="cac:LegalMonetaryTotal"/>
    <table class="sums">
      <xsl:call-template name="sum"><xsl:with-param name="label">Mal, Hizmet Toplamı</xsl:with-param><xsl:with-param name="of" select="$total/cbc:LineExtensionAmount"/></xsl:call-template>
      <xsl:for-each select="cac:AllowanceCharge[cbc:Amount != 0]">
        <tr class="small">
          <th>
            <xsl:value-of select="cbc:AllowanceChargeReason"/>
            <xsl:choose><xsl:when test="normalize-space(cbc:ChargeIndicator) = 'true' or cbc:ChargeIndicator = 1"> (artırım)</xsl:when><xsl:otherwise> (iskonto)</xsl:otherwise></xsl:choose>
          </th>
          <td class="number"><xsl:apply-templates select="cbc:Amount" mode="value"/></td>
        </tr>
      </xsl:for-each>
      <xsl:call-template name="sum"><xsl:with-param name="label">Toplam İskonto</xsl:with-param><xsl:with-param name="of" select="$total/cbc:AllowanceTotalAmount[. != 0]"/></xsl:call-template>
      <xsl:call-template name="sum"><xsl:with-param name="label">Toplam Artırım</xsl:with-param><xsl:with-param name="of" select="$total/cbc:ChargeTotalAmount[. != 0]"/></xsl:call-template>
      <xsl:call-template name="sum"><xsl:with-param name="label">Vergiler Hariç Toplam</xsl:with-param><xsl:with-param name="of" select="$total/cbc:TaxExclusiveAmount"/></xsl:call-template>
      <xsl:apply-templates select="cac:TaxTotal/cac:TaxSubtotal" mode="sum"/>
      <xsl:call-template name="sum"><xsl:with-param name="label">Vergi Toplamı<xsl:if test="cac:WithholdingTaxTotal and sum(cac:TaxTotal/cac:TaxSubtotal/cbc:TaxAmount) - cac:TaxTotal[1]/cbc:TaxAmount &gt; 0.005"> (tevkifat düşülmüş)</xsl:if></xsl:with-param><xsl:with-param name="of" select="cac:TaxTotal[1]/cbc:TaxAmount"/></xsl:call-template>
      <xsl:call-template name="sum"><xsl:with-param name="label">Vergiler Dahil Toplam</xsl:with-param><xsl:with-param name="of" select="$total/cbc:TaxInclusiveAmount"/></xsl:call-template>
      <xsl:apply-templates select="cac:WithholdingTaxTotal/cac:TaxSubtotal" mode="sum"/>
      <xsl:call-template name="sum"><xsl:with-param name="label">Yuvarlama</xsl:with-param><xsl:with-param name="of" select="$total/cbc:PayableRoundingAmount[. != 0]"/></xsl:call-template>
      <tr class="due"><th>Ödenecek Tutar</th><td class="number"><xsl:apply-templates select="$total/cbc:PayableAmount" mode="value"/></td></tr>
      <xsl:for-each select="cac:PricingExchangeRate[cbc:SourceCurrencyCode = $total/cbc:PayableAmount/@currencyID][cbc:TargetCurrencyCode = 'TRY'][cbc:SourceCurrencyCode != 'TRY']">
        <tr><th>TL Karşılığı</th><td class="number"><xsl:value-of select="format-number(cbc:CalculationRate * $total/cbc:PayableAmount, '#.##0,00', 'tr')"/>&#160;TL</td></tr>
      </xsl:for-each>
    </table>
  </xsl:template>

  <xsl:template name="notes">
    <xsl:variable name="notes" select="(cbc:Note | cac:PaymentTerms/cbc:Note | cac:PaymentMeans/cbc:InstructionNote | cac:PaymentMeans/cac:PayeeFinancialAccount/cbc:PaymentNote)[normalize-space()]"/>
    <xsl:variable name="accounts" select="cac:PaymentMeans/cac:PayeeFinancialAccount/cbc:ID[normalize-space()]"/>
    <xsl:variable name="exemptions" select="cac:TaxTotal/cac:TaxSubtotal/cac:TaxCategory[cbc:TaxExemptionReason or cbc:TaxExemptionReasonCode]"/>
    <xsl:if test="$notes | $accounts | $exemptions">
      <h2>NOTLAR</h2>
      <xsl:for-each select="$exemptions"><div>İstisna, muafiyet: <xsl:value-of select="concat(cbc:TaxExemptionReasonCode, ' ', cbc:TaxExemptionReason)"/></div></xsl:for-each>
      <xsl:for-each select="$notes"><div><xsl:value-of select="."/></div></xsl:for-each>
      <xsl:for-each select="$accounts"><div>Hesap No: <xsl:value-of select="."/></div></xsl:for-each>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
