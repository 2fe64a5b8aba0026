-- What a request is about, as its sender read it: the search or project may be renamed or deleted.
ALTER TABLE company_request ADD COLUMN subject_title TEXT;
UPDATE company_request SET subject_title = coalesce(
  (SELECT title FROM company_need WHERE id = company_need_id),
  (SELECT title FROM company_project WHERE id = company_project_id)
);
