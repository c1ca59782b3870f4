-- What was done with a cheque or note begins with its receipt on a slip, and goes with it. Argument: TURU of CEKSENLOG.
create or replace function k_cheque_log() returns trigger language plpgsql as $$
begin
    if tg_op = 'DELETE' then
        delete from tblceksenlog where sc_no = old.sc_no and turu = tg_argv[0]::smallint and sube_kodu = old.sube_kodu;
    elsif new.girildigiyer = 2 then
        insert into tblceksenlog (sube_kodu, turu, sc_no, sc_alb_no, islem, tarih, kod, kayityapankul, kayittarihi)
            values (new.sube_kodu, tg_argv[0]::smallint, new.sc_no, new.sc_alb_no, 1, new.sc_girtrh, new.sc_verenk, k_kullanici(), localtimestamp);
    end if;
    return null;
end $$;
create or replace trigger k_cheque_log after insert or delete on tblmcek for each row execute function k_cheque_log(1);
create or replace trigger k_cheque_log after insert or delete on tblmsen for each row execute function k_cheque_log(2);
