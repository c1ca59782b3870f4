-- What the pickers of bulk e-documents and of scheduled tasks list.
create or replace view cariana as select * from casabit;
create or replace view dizaynsabitrehber as select * from dizaynsabit where sube_kodu in (-1, k_sube());
