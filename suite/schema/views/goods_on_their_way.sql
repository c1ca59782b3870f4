-- Receipts that have not arrived: transfers that wait for their approval, imports that wait for the customs. Their quantity stands in
-- EXPORTMIK, and the serials and cells that they name hold nothing yet.
create view tblyolda as
select inckeyno, sube_kodu, stok_kodu from tblsthar where exportmik <> 0 and sthar_gckod = 'G' and coalesce(sthar_gcmik, 0) = 0;
