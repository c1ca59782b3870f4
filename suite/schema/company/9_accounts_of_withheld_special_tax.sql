-- Special consumption tax that the buyer withholds is owed by him: it leaves what the seller owes, and joins what the buyer does.
-- What a company has chosen stays.
update tblparam set
    satis_otv_tevkifat = coalesce(nullif(satis_otv_tevkifat, ''), usual.code), satis_iadeotv_tevkifat = coalesce(nullif(satis_iadeotv_tevkifat, ''), usual.code),
    alis_otv_tevkifat = coalesce(nullif(alis_otv_tevkifat, ''), usual.code), alis_iadeotv_tevkifat = coalesce(nullif(alis_iadeotv_tevkifat, ''), usual.code)
from (select hesap_kodu code from tblmuplan where hesap_kodu = '360-01-001' and agm = 'M') usual;
