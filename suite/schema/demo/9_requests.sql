-- Failure requests: reported by whoever opens the first program, approved by those with a right to the second one.
insert into program (modul_no, program_no, program_ad) values (43, 22, 41230), (43, 24, 41241) on conflict do nothing;
update tblistasyon set departman = 'Üretim' where departman is null;
