-- Companies that were made before took prices from lists alone, and no screen could change that. Where there is no list yet, the card has the
-- price; the demo company keeps what its own rows say.
update tblstokparam set c_yedek4 = 'H' where c_yedek4 = 'E' and not exists (select from tblstokfiat)
    and not exists (select from korvan.schema_files where company = current_schema and file = '3_cards.sql');
