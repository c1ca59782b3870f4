-- The draft of the invoice summary can be put on a form too, and restricted by the columns of its view.
update tblraportaslak set dbobject_name = 'FATANA' where modul_no = 1 and program_no = 25 and dbobject_name is null;
