-- The consent to show one's music is the owner's own: whoever takes a company over has not given it.
CREATE TRIGGER music_owner_joined AFTER INSERT ON company_member WHEN new.role = 'owner'
BEGIN
  UPDATE music_consent SET public_enabled = 0, revision = revision + 1 WHERE id = new.company_id;
END;

CREATE TRIGGER music_owner_changed AFTER UPDATE OF role ON company_member
WHEN new.role = 'owner' AND old.role <> 'owner'
BEGIN
  UPDATE music_consent SET public_enabled = 0, revision = revision + 1 WHERE id = new.company_id;
END;
