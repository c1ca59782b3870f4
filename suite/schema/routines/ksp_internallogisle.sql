-- Writes one entry of the operation log for the session's branch and user.
create or replace procedure ksp_internallogisle(p_konu text, p_aciklama text default null, p_kullanici_no int default null, p_modul_no int default null,
    p_program_no int default null, p_modulchoice text default null, p_makine text default null)
language plpgsql set search_path from current as $$
begin
    insert into tblinternallog (tarih, kullanici_no, kullanici_isim, sube_kodu, modul_no, program_no, modulchoice, makine, konu, aciklama)
    values (localtimestamp, p_kullanici_no, k_kullanici(), k_sube(), p_modul_no, p_program_no, left(nullif(p_modulchoice, ''), 30), left(nullif(p_makine, ''), 50),
        left(nullif(p_konu, ''), 50), left(nullif(p_aciklama, ''), 2000));
end $$;
