-- The work orders for desks and their legs, as the machines are scheduled and as the stations recorded them. Cutting was not scheduled, packing has to wait.
update tblisemri set refisemrino = '000000000000002' where isemrino = '000000000000001';
insert into tbluakisemrirhb (isemrino, refisemrino, stok_kodu, clc_stok_adi, miktar, jo_code, jo_job_index, istkodu, si_machine_id, demir_kodu, demir_ismi,
    si_start_date, si_end_date, kapali)
select w.isemrino, w.refisemrino, w.stok_kodu, s.stok_adi, w.miktar, plan.operation, plan.place, m.istkodu, m.inckeyno, m.demir_kodu, m.demir_ismi,
    current_date + plan.day + time '08:00', current_date + plan.day + time '17:00', 'H'
from (values ('000000000000001', 'BOYA', 2, 'FIRIN', -4), ('000000000000002', 'MONTAJ', 1, 'TEZGAH-1', -1), ('000000000000002', 'PAKET', 2, 'TEZGAH-2', 2))
    as plan (work, operation, place, machine, day)
    join tblisemri w on w.isemrino = plan.work join tblstsabit s on s.stok_kodu = w.stok_kodu join tblmrpmakine m on m.demir_kodu = plan.machine;
insert into tbluakmas (isemrino, stokkodu, opkodu, opsirano, istasyonkodu, mrpmakineno, uretilenmiktar, baslangictarih, bitistarihsaat)
select w.isemrino, w.stok_kodu, done.operation, done.place, m.istkodu, m.inckeyno, done.quantity, current_date + done.day + time '08:10', current_date + done.day + time '15:40'
from (values ('000000000000001', 'KESME', 1, 'TESTERE', -5, 30), ('000000000000001', 'BOYA', 2, 'FIRIN', -4, 28), ('000000000000002', 'MONTAJ', 1, 'TEZGAH-1', -1, 10))
    as done (work, operation, place, machine, day, quantity)
    join tblisemri w on w.isemrino = done.work join tblmrpmakine m on m.demir_kodu = done.machine;
