-- What the heading of a report says of the company.
update tblsubeler set webadresi = 'www.demo.example', ticaretsicilino = '123456', ticaretsiciliadresi = 'İstanbul'
where sube_kodu = 0 and ticaretsicilino is null;
