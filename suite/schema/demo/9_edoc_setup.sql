-- Parameters, series and codes of e-documents.
insert into program (modul_no, program_no, program_ad) values (1, 84, 31728), (1, 103, 31729), (1, 107, 31732), (1, 108, 31732)
on conflict do nothing;
-- Reasons for sales without VAT are the second of the authority's lists.
update tblefatozelkod set tip = 2 where tip = 1 and kod between 300 and 399;
