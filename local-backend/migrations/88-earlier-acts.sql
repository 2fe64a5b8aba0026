-- Whoever may have acted for a company before that was noted would leave its team, and decide on it. Those who had
-- already left count only once they are back.
UPDATE company_actor SET needs_seat = 0
WHERE (company_id, account_id) IN (SELECT company_id, account_id FROM company_member);
