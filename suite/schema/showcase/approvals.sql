-- An approval path of three steps for customer orders, sales invoices and sales offers: the clerk, then his chief or the
-- accountant within a day, then the administrator. It counts once approvals are switched on in "Onay Yolları".
-- The clerk may enter sales offers; the two new users have his password and his rights.
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
values (2, 0, 40, 4, 'E', 'E', 'E', 'E', 'E', 'E') on conflict do nothing;
insert into tblkullanp (kullanici_no, sube_kodu, kullanici_isim, isim_soyad, adminmi, grupkodu, sifre, email, ceptel, ssouserid)
select new.no, 0, new.isim, new.ad, 'H', clerk.grupkodu, clerk.sifre, new.email, new.tel, new.no
from tblkullanp clerk, (values (3, 'SEF', 'Demo Satış Şefi', 'sef@demo.example', '05550000003'),
                               (4, 'MUHASEBE', 'Demo Muhasebeci', 'muhasebeci@demo.example', '05550000004')) as new (no, isim, ad, email, tel)
where clerk.kullanici_no = 2 and clerk.sube_kodu = 0
on conflict do nothing;
update tblkullanp set email = 'memur@demo.example' where kullanici_no = 2 and email is null;
insert into tblkullanprogp (kullanici_no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim)
select new.no, sube_kodu, modul_no, program_no, sorgu, kayit, duzeltme, silme, excel_aktarim, fis_basim
from tblkullanprogp, (values (3), (4)) as new (no) where kullanici_no = 2 and sube_kodu = 0
on conflict do nothing;

insert into tblworkpath (sube_kodu, pathkodu, aciklama, dznkod)
values (0, 'SATIS', 'Satış belgeleri', (select min(dizaynno) from tbldizaynsabit where dizayntipi = 1 and dznadi = 'FATURA'));
insert into tblworkpathprg (sube_kodu, pathkodu, modulno, programno) values (0, 'SATIS', 1, 1), (0, 'SATIS', 1, 7), (0, 'SATIS', 40, 4);
insert into tblworkpathtra (sube_kodu, pathkodu, sira, kullanicino, sure, takvimebakilsin) values
    (0, 'SATIS', 1, 2, 0, 'H'), (0, 'SATIS', 2, 3, 1440, 'E'), (0, 'SATIS', 2, 4, 1440, 'E'), (0, 'SATIS', 3, 1, 0, 'H');
-- Who waits next is mailed; at the end, who began.
insert into tblworkpathoperator (sube_kodu, maspathcode, masusercode, status, delegationtype, delegateduser, email, emailtype, emailreceiver, emaildesign)
select 0, 'SATIS', no, status, -1, -1, 'E', case when no = 1 and status = 'O' then 5 else 0 end, -1, 'H'
from generate_series(1, 4) no, unnest(array['O', 'R']) status;
insert into takvimtra (tarih, aciklama) values (date_trunc('year', localtimestamp) + interval '1 year', 'Yılbaşı') on conflict do nothing;

-- Every morning the administrator gets this month's sales.
with task as (
    select min(sirano) as draft, current_date + 1 + time '08:00' as start from rapfordata
    where aciklama = 'Bu ayın satışları, cari bazında' and lower(sirket collate "C") = current_schema)
insert into tblschedulertask (sube_kodu, kullanicino, nexttime, taskjson)
select 0, 1, start, json_build_object('TITLE', 'Bu ayın satışları', 'DESCRIPTION', 'Satış Faturası İcmali', 'SSOUSERID', 1,
    'STARTTIME', to_char(start, 'YYYY-MM-DD HH24:MI:SS'), 'RECURRENCE', 1, 'RECURRENCETYPE', 4, 'ACTIVE', true, 'TASKTYPE', 3,
    'NOTIFICATIONTYPE', 1, 'RECIPENTS', json_build_array(json_build_object('SSOUSERID', 1)),
    'TASKSETTINGS', json_build_object('LANGUAGE', 7,
        'KORVANSESSION', json_build_object('COMPANYNAME', upper(current_schema), 'USERNAME', 'DEMO', 'SSOUSERID', 1),
        'PARAMS', (select json_agg(json_build_object('KEY', key, 'VALUETYPE', 2, 'VALUE', value::text))
                   from (values ('ModulNo', 1), ('ProgramNo', 25), ('TaslakNo', draft), ('CiktiTipi', 0)) as param (key, value))))::text
from task where draft is not null;
