-- The order fulfilment status that this connection asked for last.
create view planlama_raporu_icmal as select * from tblplanlama_raporu_icmal where oturum = pg_backend_pid();
create view planlama_raporu_detay as select * from tblplanlama_raporu_detay where oturum = pg_backend_pid();
