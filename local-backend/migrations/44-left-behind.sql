-- Whoever recovers a company must not find the papers of the one who closed it.
DELETE FROM company_verification
WHERE company_id IN (SELECT id FROM company WHERE lifecycle_state = 'closed')
  OR EXISTS (
    SELECT 1 FROM company_ownership_request r WHERE r.company_id = company_verification.company_id
      AND kind = 'recovery' AND state = 'accepted' AND r.created_at > company_verification.created_at);
