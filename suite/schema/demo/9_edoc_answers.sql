-- Answers to received e-documents, and their reports.
insert into program (modul_no, program_no, program_ad) values (1, 87, 31611), (1, 106, 3945), (1, 131, 4859), (1, 132, 31612)
on conflict do nothing;
