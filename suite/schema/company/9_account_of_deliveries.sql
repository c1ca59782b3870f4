-- What it costs to bring goods to a customer is an expense, and no part of what the goods cost.
update tblstmuhdetay set satis_diger_1 = '760-03-001'
where coalesce(satis_diger_1, '') = '' and exists (select from tblmuplan where hesap_kodu = '760-03-001' and agm = 'M');
