/*
 * Shows a worker the catalog of their evidence and ties its sources to skills, changes those links
 * or revokes them. The handler loads the catalog once, answers a list from it, and for a change
 * first requires that the sender saw this same catalog. link and changeLink then work on that
 * catalog and return an id, by which the handler reads the stored link back after announcing the
 * change.
 */
import { type Checked, either, exact, hash, oneOf, text } from '#core/data/exact.ts';
import {
  evidenceCatalog,
  evidenceType,
  isActiveLink,
  linkedSourceKey,
  linkValueMembers,
  type LinkValues,
  mayBack,
  newLinkValues,
  sourceKey,
  sourceScope,
} from '#features/proofs/evidence/catalog.records.ts';
import { linkReceipt } from '#features/proofs/evidence/evidenceCommands.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { newId, type Tools } from '../../core/tools.ts';
import { actingMembers } from '../../domain/contexts.ts';
import {
  announceEvidence,
  boundedBy,
  catalogOf,
  forgetDoublesOf,
  type Link,
  linksOf,
} from '../../domain/proofs/evidence.ts';

const base = { ...actingMembers, context_type: oneOf('worker'), source_scope: sourceScope };
const change = { ...base, expected_catalog_revision: hash };
const linking = exact({
  ...change,
  ...linkValueMembers,
  action: oneOf('link'),
  skill_key: text(1, 160),
  evidence_type: evidenceType,
  source_id: text(1, 380),
});
const edit = either(
  exact({ ...change, ...linkValueMembers, action: oneOf('update'), link_id: text(1, 120) }),
  exact({ ...change, action: oneOf('unlink'), link_id: text(1, 120) }),
);
const command = either(exact({ ...base, action: oneOf('list') }), either(linking, edit));
const reply = either(evidenceCatalog, linkReceipt);

type Catalog = ReturnType<typeof catalogOf>;
type Ends = Pick<Link, 'skill_key' | 'evidence_type' | 'source_id'>;

/** A section's audience is asked at every read; a test's consent narrows the link as it is stored. */
function columnsOf({ skills, sources }: Catalog, ends: Ends, values: LinkValues) {
  // Both ends must still be in the catalog, also when an existing link is updated; if the skill or
  // the source has gone, the answer is 404.
  const skill = skills.find(({ key }) => key === ends.skill_key);
  const source = sources.find((one) => sourceKey(one) === linkedSourceKey(ends));
  if (!skill || !source) refuse(404, 'source_not_found');
  // A source may be there and still not back this skill, which gives 400.
  if (!mayBack(source, skill.key)) refuse(400, 'skill_not_tested');
  const { visibility, use_for_matching } =
    source.type === 'practical_test' ? boundedBy(source, values) : values;
  return {
    skill_name: skill.name,
    visibility,
    use_for_matching,
    public_note: values.public_note.trim(),
    owner_note: values.owner_note.trim(),
  };
}

function link({ db, now }: Tools, catalog: Catalog, sent: Checked<typeof linking>): string {
  const { context_id: worker_id, skill_key, evidence_type, source_id } = sent;
  // This finds a revoked link between the same skill and source too, so that its id can be used
  // again.
  const last = catalog.links.find(
    (one) => one.skill_key === skill_key && linkedSourceKey(one) === linkedSourceKey(sent),
  );
  if (last && isActiveLink(last)) refuse(409, 'already_linked');
  // Clears out the row that is about to be replaced and every revoked one; links in use are passed
  // over. As this comes before the count, revoked links take up no room.
  for (const old of linksOf(db, worker_id)) {
    if (old.id !== last?.id && old.verification_status !== 'revoked') continue;
    forgetDoublesOf(db, worker_id, old);
    db.run('DELETE FROM proof_evidence WHERE id = ?', old.id);
  }
  // With 999 links left the new one becomes the thousandth; with 1000 it is refused.
  if (linksOf(db, worker_id).length >= 1000) refuse(422, 'too_many_links');
  const id = last?.id ?? newId();
  // sent stands for both the ends and the values. A practical test enters as verified at once,
  // with its basis and time, and any other source merely as linked.
  db.insert('proof_evidence', {
    ...{ id, worker_id, skill_key, evidence_type, source_id },
    ...columnsOf(catalog, sent, sent),
    ...(evidence_type === 'practical_test'
      ? { verification_status: 'verified', verification_basis: 'practical_test', verified_at: now }
      : { verification_status: 'linked' }),
  });
  return id;
}

function changeLink({ db }: Tools, catalog: Catalog, sent: Checked<typeof edit>): string {
  const found = catalog.links.find((one) => one.id === sent.link_id && isActiveLink(one));
  if (!found) refuse(404, 'link_not_found');
  // Unlinking keeps the row but resets its values and marks it revoked. The row itself goes when
  // the worker next links something.
  const columns =
    sent.action === 'update'
      ? columnsOf(catalog, found, sent)
      : { ...newLinkValues, verification_status: 'revoked' };
  db.update('proof_evidence', found.id, columns);
  forgetDoublesOf(db, sent.context_id, found);
  return found.id;
}

export default defineProcedure({
  name: 'manage_skill_evidence',
  actor: 'context',
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const { source_scope } = payload;
    const ok = true as const;
    const catalog = catalogOf(db, context.id, source_scope);
    if (payload.action === 'list') {
      return { ok, worker_profile_id: context.id, ...catalog, follows_corrections: true };
    }
    // If anything in the catalog's revision has changed since the sender read it, the change is
    // refused before it touches a row.
    if (payload.expected_catalog_revision !== catalog.catalog_revision) {
      refuse(409, 'catalog_changed');
    }
    const id =
      payload.action === 'link' ? link(call, catalog, payload) : changeLink(call, catalog, payload);
    announceEvidence(call, context.id);
    return { ok, source_scope, link: linksOf(db, context.id).find((one) => one.id === id)! };
  },
});
