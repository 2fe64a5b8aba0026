-- Old links to an erased profile must lead to nobody else either. Of its aliases only digests stay, which
-- name nobody.
CREATE TABLE alias_erased (
  digest TEXT PRIMARY KEY,
  until TEXT NOT NULL
) STRICT, WITHOUT ROWID;
