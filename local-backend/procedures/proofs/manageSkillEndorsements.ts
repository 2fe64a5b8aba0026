/*
 * Lets an author confirm a worker's skill, lets the worker decide on it and show it, and lets the
 * author take it back. The handler sends a new confirmation to create, any payload with an
 * endorsement_id to take, and answers the rest as lists. Both writing paths compare the expected
 * revision, store the next one, announce the change and return the row as read back.
 */
import {
  also,
  type Checked,
  either,
  exact,
  flag,
  integer,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import {
  endorsementComment,
  endorsementList,
  endorsementMode,
  endorsementReceipt,
  isStanding,
} from '#features/proofs/endorsements/endorsement.records.ts';
import {
  allowsStep,
  statusAfter,
} from '#features/proofs/endorsements/endorsementCommands.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { isResting } from '../../domain/companies/profiles.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { identityCard } from '../../domain/identities.ts';
import { notify } from '../../domain/notifications.ts';
import {
  endorsableSkills,
  endorsementsWhere,
  listEndorsements,
} from '../../domain/proofs/endorsements.ts';
import { announceProof, declaredSkills, refuseSelfProof } from '../../domain/proofs/parties.ts';

const base = { ...actingMembers, source_scope: oneOf('connections') };
const change = { ...base, worker_profile_id: text(1, 120), expected_revision: integer(0) };
const onRow = { ...change, endorsement_id: text(1, 120) };

/**
 * 'list_authored' must come without a worker, and each other mode must name one.
 */
const question = also(
  exact({
    ...base,
    action: endorsementMode,
    worker_profile_id: optional(text(1, 120)),
    preview_as_visitor: optional(flag),
  }),
  ({ action, worker_profile_id }) => (action === 'list_authored') === !worker_profile_id,
);
const creation = exact({
  ...change,
  action: oneOf('create'),
  skill_key: text(1, 160),
  comment: endorsementComment,
});
const decision = oneOf('approved', 'rejected');
const step = either(
  exact({ ...onRow, action: oneOf('revoke') }),
  either(
    exact({ ...onRow, action: oneOf('moderate'), decision, is_public: flag }),
    exact({ ...onRow, action: oneOf('set_visibility'), is_public: flag }),
  ),
);
const command = either(question, either(creation, step));
const reply = either(endorsementList, endorsementReceipt);

type Call = Tools & { context: Context; account: Account };

function create(call: Call, sent: Checked<typeof creation>) {
  const { db, now, context, account } = call;
  const { worker_profile_id: worker_id, skill_key } = sent;
  // The worker would be asked about a confirmation that they cannot accept.
  if (isResting(db, context.id)) refuse(403, 'not_allowed');
  // The result maps each skill key to its name. It serves below to match earlier rows, to check
  // the key sent and to word the notice.
  const skills = endorsableSkills(db, context, worker_id);
  refuseSelfProof(db, account, worker_id);
  const ofPair = 'worker_id = ? AND author_id = ?';
  // The match on skill_key is made after the rows are read and not in the query, so a row stored
  // under an earlier spelling can be found by the skill's present key. One that still stands goes
  // before any other, because it blocks a new one.
  function find() {
    const given = endorsementsWhere(db, skills, ofPair, worker_id, context.id);
    const ofSkill = given.filter((one) => one.skill_key === skill_key);
    return ofSkill.find(isStanding) ?? ofSkill[0];
  }
  const last = find();
  // A confirmation that no longer stands is taken up again with its id and revision. Sent at 1 and
  // rejected at 2, it comes back at 3; the first one for a skill must expect 0.
  const { id = newId(), revision = 0 } = last ?? {};
  const isFree = skills.has(skill_key) && !(last && isStanding(last));
  if (!isFree || revision !== sent.expected_revision) refuse(409, 'endorsement_changed');

  // An older one may lie there under the very name, beside the last under the name from before.
  db.run(
    `DELETE FROM proof_endorsement WHERE id = ? OR (${ofPair} AND skill_key = ?)`,
    ...[id, worker_id, context.id, skill_key],
  );
  // The insert takes over the id that the delete has just freed. Whatever was decided before, the
  // row starts as 'pending' and the worker has to approve it anew.
  db.insert('proof_endorsement', {
    ...{ id, worker_id, author_id: context.id, skill_key, comment: sent.comment.trim() },
    ...{ status: 'pending', revision: revision + 1, sent_at: now, updated_at: now },
  });
  const author = identityCard(db, context.type, context.id)!;
  notify(call, {
    to: { type: 'worker', id: worker_id },
    by: context,
    type: 'endorsement',
    title: 'Nuova conferma da valutare',
    message: `${author.name} ha confermato la tua competenza «${skills.get(skill_key)}». La valuti nel tuo profilo, fra le esperienze.`,
    entity: { type: 'skill_endorsement', id },
  });
  announceProof(call, worker_id, context.id, false);
  return find()!;
}

function take(call: Call, sent: Checked<typeof step>) {
  const { db, now, context } = call;
  const { endorsement_id: id, worker_profile_id: workerId } = sent;
  // An author can withdraw without a connection, and must learn nothing of the worker by it.
  const isByAuthor = sent.action === 'revoke';
  const skills = isByAuthor ? null : declaredSkills(db, workerId);
  // A revoke has to match the caller as author and the other steps as worker. Another person's row
  // is simply not found and gives 404, as does a wrong worker_profile_id.
  const isMine = `id = ? AND worker_id = ? AND ${isByAuthor ? 'author_id' : 'worker_id'} = ?`;
  const find = () => endorsementsWhere(db, skills, isMine, id, workerId, context.id)[0];
  const before = find() ?? refuse(404, 'endorsement_not_found');
  // Beside the revision, the state of the row has to allow the step.
  if (before.revision !== sent.expected_revision || !allowsStep(before, sent)) {
    refuse(409, 'endorsement_changed');
  }
  const status = statusAfter(sent);
  // Only an approved confirmation can be public: a 'rejected' decision sent with is_public true is
  // stored as false, and so is a revoke, which carries no is_public.
  const is_public = status === 'approved' && 'is_public' in sent && sent.is_public;
  const revision = before.revision + 1;
  db.update('proof_endorsement', id, { status, is_public, revision, updated_at: now });
  // before still holds the old visibility, so hiding or revoking a public confirmation is
  // announced as public too.
  announceProof(call, workerId, before.author.context_id, before.is_public || is_public);
  return find()!;
}

/**
 * A fixed statement sent with every list; nothing is computed for it.
 */
const coverage = {
  connections: true,
  agreements: false,
  matching: false,
  skill_evidence: false,
  push_notifications: false,
} as const;

export default defineProcedure({
  name: 'manage_skill_endorsements',
  actor: 'context',
  // The schema for the listing modes doubles as the test here, so it is true for lists and false
  // for steps that write.
  anyRole: ({ action }) => endorsementMode(action),
  accepts: command,
  check: reply,
  handler(call) {
    const { db, context, payload } = call;
    const head = { ok: true, source_scope: 'connections' } as const;
    if (payload.action === 'create') return { ...head, endorsement: create(call, payload) };
    // Creation has already been answered, so endorsement_id now tells a step from a list.
    if ('endorsement_id' in payload) return { ...head, endorsement: take(call, payload) };
    const { action: mode, worker_profile_id = null, preview_as_visitor: preview } = payload;
    const found = listEndorsements(db, context, mode, worker_profile_id ?? '', preview);
    // found.skills can be missing, which gives an empty list. verified is false for every skill,
    // since a confirmation is a person's word and not a check.
    return {
      ...head,
      ...{ mode, worker_profile_id, coverage },
      context: { context_type: context.type, context_id: context.id },
      endorsements: found.endorsements,
      skills: [...(found.skills ?? [])].map(([skill_key, skill_name]) => ({
        skill_key,
        skill_name,
        verified: false as const,
      })),
    };
  },
});
