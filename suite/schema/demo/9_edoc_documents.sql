-- The lists of e-documents, a row for each; and the programs whose rights stand behind what is done with a row.
insert into program (modul_no, program_no, program_ad) values
    (1, 86, 31540), (1, 89, 31541), (1, 113, 31542), (1, 116, 31543), (1, 128, 31544), (1, 130, 31545),
    (1, 81, 31546), (1, 90, 31547), (1, 91, 31548), (1, 137, 31549), (1, 140, 31550)
on conflict do nothing;
