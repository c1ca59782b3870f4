-- Answers to received e-documents, their reports, and the rights to take a sent one back.
insert into program (modul_no, program_no, program_ad) values (1, 87, 31611), (1, 106, 3945), (1, 131, 4859), (1, 132, 31612),
    (1, 95, 31642), (1, 96, 31643) on conflict do nothing;
