-- A Flash job is found until its last shift ends, no longer until the end of that day. Hours are
-- Italy's: two ahead of UTC from the last Sunday of March to that of October, each at 01:00 UTC.
WITH shift AS (
  SELECT id, datetime(
    coalesce(nullif(details ->> 'date_end', ''), details ->> 'date') || ' ' || (details ->> 'time_end'),
    iif(details ->> 'time_end' <= details ->> 'time_start', '+1 day', '+0 days')) AS ends
  FROM job_request WHERE opportunity_scope = 'flash'
), ending AS (
  SELECT id, ends, datetime(ends, '-2 hours') AS summer,
    datetime(ends, 'start of year', '+2 months', '+24 days', 'weekday 0', '+1 hour') AS first,
    datetime(ends, 'start of year', '+9 months', '+24 days', 'weekday 0', '+1 hour') AS last
  FROM shift WHERE ends IS NOT NULL
)
UPDATE job_request SET active_until = strftime('%Y-%m-%dT%H:%M:%fZ', ends,
  iif(summer >= first AND summer < last, '-2 hours', '-1 hour'))
FROM ending WHERE ending.id = job_request.id;
