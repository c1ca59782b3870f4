-- Money that goes from the books, or back to who sent it, no longer pays a protested cheque or note: a transfer, or a
-- row of a collection.
create or replace function k_protested_payments() returns trigger language plpgsql as $$
begin
    if tg_table_name = 'tblbnklogtra' then
        delete from tblceksenettahesles where tahsilatbelgetipi = 3 and tahsilatbelgeno = old.referansno and sube_kodu = old.sube_kodu;
    else
        delete from tblceksenettahesles where tahsilatbelgetipi = 4 and tahsilatbelgesirano = old.inckeyno;
    end if;
    return null;
end $$;
create or replace trigger k_protested_payments after delete on tblbnklogtra for each row execute function k_protested_payments();
create or replace trigger k_protested_payments after delete on tbltahsilat for each row execute function k_protested_payments();
create or replace trigger k_returned_payments after update of tersreferansno on tblbnklogtra for each row
    when (new.tersreferansno is not null and old.tersreferansno is null) execute function k_protested_payments();
