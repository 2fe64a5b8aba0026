-- A notice that does not name who caused it stays in the inbox behind a block, and after their erasure.
UPDATE notification SET (actor_context_type, actor_context_id) = (
  SELECT iif(recipient_context_type = 'worker', 'company', 'worker'),
    iif(recipient_context_type = 'worker', company_id, worker_id)
  FROM proof_practical_test test WHERE test.id = entity_id)
WHERE entity_type = 'practical_test_result' AND actor_context_id IS NULL;
