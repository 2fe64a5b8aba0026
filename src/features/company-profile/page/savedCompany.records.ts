import { type FieldsOf, pictureId, plainTo, savedRow } from '#storage/snapshots/savedRow.ts';
import type { PublicCompany } from './projection.records.ts';

const text = plainTo(3000);

/** What the saved page keeps of one's own company: no contacts, nothing that only its people may know. */
export const savedCompany = savedRow({
  id: text,
  name: text,
  alias: text,
  description: text,
  industry: text,
  culture_description: text,
  lifecycle_state: text,
  logo_asset_id: pictureId,
  cover_asset_id: pictureId,
} satisfies FieldsOf<PublicCompany>);
