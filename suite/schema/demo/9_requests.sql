-- Departments of the workshop, whose failure requests are told apart.
update tblistasyon set departman = 'Üretim' where departman is null;
