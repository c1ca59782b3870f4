-- An invoice may be paid with cheques and notes.
update tblsfatuprm set hiztahodetipkullan = 'E' where sube_kodu = 0;
