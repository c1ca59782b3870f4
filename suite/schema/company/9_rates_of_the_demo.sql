-- The demo company's rates are made up, and all companies of an installation share them. In a company of one's own only typed ones count;
-- in the demo company the last of them serve until there are later ones.
delete from doviz where (dov_alis, dov_satis, eff_alis, eff_satis) in ((42.30, 42.38, 42.27, 42.44), (49.20, 49.29, 49.17, 49.36),
        (27.10, 27.28, 27.00, 27.38), (41, 41.08, 40.97, 41.14), (42, 42.08, 41.97, 42.14))
    and (tarih > current_date or current_schema not in ('demo', 'ortak'));
