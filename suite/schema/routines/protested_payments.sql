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

-- One that was paid up is protested again.
create or replace function k_unpaid_again() returns trigger language plpgsql as $$
declare
    note constant boolean := old.belgetipi = 'S';
begin
    delete from tblceksenlog where islem = 9 and turu = case when note then 2 else 1 end and sc_no = old.belgeno and sube_kodu = old.sube_kodu;
    if found and note then
        update tblmsen set sc_sondur = 'P' where sube_kodu = old.sube_kodu and sc_no = old.belgeno and sc_sondur = 'O';
    elsif found then
        update tblmcek set sc_sondur = 'P' where sube_kodu = old.sube_kodu and sc_no = old.belgeno and sc_sondur = 'O';
    end if;
    return null;
end $$;
create or replace trigger k_unpaid_again after delete on tblceksenettahesles for each row execute function k_unpaid_again();
