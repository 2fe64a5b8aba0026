/*
 * Keeps one reference per worker and author and moves it from request to text, answer and
 * visibility. The handler sends a request to ask and any other action to take, and both return the
 * row's id and whether it was public before. It then reads the row again, notifies the other side
 * if the action has a notice, announces the change and replies with the record.
 */
import {
  also,
  type Checked,
  contextType,
  either,
  exact,
  flag,
  integer,
  oneOf,
  optional,
  text,
} from '#core/data/exact.ts';
import {
  highlightedSkills,
  mayBeAsked,
  referenceReceipt,
  referenceText,
  relationshipTypes,
  requestMessage,
} from '#features/proofs/references/reference.records.ts';
import { referenceSteps } from '#features/proofs/references/referenceCommands.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { type Account, newId, type Tools } from '../../core/tools.ts';
import { isResting } from '../../domain/companies/profiles.ts';
import { actingMembers, type Context } from '../../domain/contexts.ts';
import { identityCard, identityCards } from '../../domain/identities.ts';
import { tieBetween } from '../../domain/network.ts';
import { notify } from '../../domain/notifications.ts';
import { announceProof, refuseSelfProof } from '../../domain/proofs/parties.ts';
import {
  findReference,
  referenceBetween,
  referenceRecords,
} from '../../domain/proofs/references.ts';
import { visibleText } from '../../domain/texts.ts';

/**
 * Revision 0 stands for a pair without a row, which is what a first request has to expect.
 */
const base = {
  ...actingMembers,
  source_scope: oneOf('connections'),
  expected_revision: integer(0),
};
const onRow = { ...base, reference_id: text(1, 120) };
/**
 * A hidden direction mark such as U+202E in one of these lines is refused.
 */
const line = optional(visibleText(0, 160));

const request = exact({
  ...base,
  action: oneOf('request'),
  author_context_type: contextType,
  author_context_id: text(1, 120),
  request_message: optional(requestMessage),
});
const submission = exact({
  ...onRow,
  action: oneOf('submit'),
  reference_text: referenceText,
  highlighted_skills: also(highlightedSkills, (skills) => skills.every(visibleText(1, 80))),
  relationship_type: optional(oneOf(...Object.keys(relationshipTypes))),
  relationship_label: line,
  role_at_time: line,
  organization_name: line,
  worked_from: line,
  worked_to: line,
});
/**
 * is_public must come with 'accept' and 'set_visibility' and cannot come with the other steps;
 * take relies on its presence to tell them apart.
 */
const step = either(
  submission,
  either(
    exact({ ...onRow, action: oneOf('decline', 'withdraw', 'reject') }),
    exact({ ...onRow, action: oneOf('accept', 'set_visibility'), is_public: flag }),
  ),
);
const command = either(request, step);

type Call = Tools & { context: Context; account: Account };

/** A refusal shows on the other's page, without a notice. */
const notices: Record<string, [title: string, did: string] | undefined> = {
  request: [
    'Richiesta di referenza',
    'ti ha chiesto una referenza. La scrivi da «{menu}», nel menu.',
  ],
  submit: [
    'Nuova referenza da approvare',
    'ha scritto una referenza per te. La approvi in «{menu}», nel menu.',
  ],
  accept: ['Referenza accettata', 'ha accettato la tua referenza.'],
};

function ask({ db, now, context }: Call, sent: Checked<typeof request>) {
  if (context.type !== 'worker') refuse(403, 'workers_only');
  // An unknown author, a resting one and one without an accepted tie all end in the same refusal,
  // so the answer does not tell which it was.
  const author = identityCard(db, sent.author_context_type, sent.author_context_id);
  if (
    !author ||
    isResting(db, author.id) ||
    tieBetween(db, context, author).status !== 'accepted'
  ) {
    refuse(403, 'connection_required');
  }
  const last = referenceBetween(db, context.id, author.id);
  // Without an earlier row the request starts with a new id at revision 0 and no status.
  const { id = newId(), revision = 0, status = null } = last ?? {};
  if (revision !== sent.expected_revision || !mayBeAsked({ reference_status: status })) {
    refuse(409, 'reference_changed');
  }
  // Nothing of the rejected text may be left.
  db.run('DELETE FROM proof_reference WHERE id = ?', id);
  // The new row keeps the old id and counts on from its revision: one rejected at 3 comes back as
  // requested at 4. A step built before the rejection therefore cannot hit the new request.
  db.insert('proof_reference', {
    id,
    worker_id: context.id,
    author_id: author.id,
    status: 'requested',
    revision: revision + 1,
    request_message: sent.request_message?.trim() || null,
    requested_at: now,
  });
  return { id, wasPublic: false };
}

const written = (sent: Checked<typeof submission>) => ({
  reference_text: sent.reference_text.trim(),
  highlighted_skills: sent.highlighted_skills.map((skill) => skill.trim()),
  relationship_type: sent.relationship_type,
  relationship_label: sent.relationship_label,
  role_at_time: sent.role_at_time,
  organization_name: sent.organization_name,
  worked_from: sent.worked_from,
  worked_to: sent.worked_to,
});

function take({ db, context, account }: Call, sent: Checked<typeof step>) {
  const { by, from, to } = referenceSteps[sent.action];
  const row = findReference(db, sent.reference_id);
  // The step decides which side must be acting, and the matching column has to hold the caller's
  // id. A missing row gives undefined here, so it gets the same 404 as a row that belongs to
  // others.
  if (row?.[by === 'author' ? 'author_id' : 'worker_id'] !== context.id) {
    refuse(404, 'reference_not_found');
  }
  // The tie is asked only after ownership, so an outsider does not learn from a 403 that the
  // reference exists.
  if (!row.is_tied) refuse(403, 'connection_required');
  if (row.status !== from || row.revision !== sent.expected_revision) {
    refuse(409, 'reference_changed');
  }
  // The one who submits is the author, so this is the step where an account could vouch for its
  // own worker.
  if (sent.action === 'submit') refuseSelfProof(db, account, row.worker_id);
  // is_public is written at every step and becomes false unless the step carries it, so a public
  // reference does not stay public through a step that says nothing about it.
  db.update('proof_reference', row.id, {
    ...(sent.action === 'submit' && written(sent)),
    status: to,
    revision: row.revision + 1,
    is_public: 'is_public' in sent && sent.is_public,
  });
  // row was read before the update, so this tells the earlier visibility.
  return { id: row.id, wasPublic: row.is_public === 1 };
}

export default defineProcedure({
  name: 'manage_professional_reference',
  actor: 'context',
  accepts: command,
  check: referenceReceipt,
  handler(call) {
    const { db, context, payload } = call;
    const { id, wasPublic } =
      payload.action === 'request' ? ask(call, payload) : take(call, payload);
    const row = findReference(db, id)!;
    const { worker_id, author_id } = row;
    const notice = notices[payload.action];
    if (notice) {
      const cards = identityCards(db, [worker_id, author_id]);
      // The notice goes to whichever of the two is not acting.
      const to = cards.get(context.id === worker_id ? author_id : worker_id)!;
      // The menu entry has another name for companies. The text for 'accept' has no {menu}, so the
      // replacement leaves it as it is.
      const menu = to.type === 'company' ? 'Referenze' : 'Referenze professionali';
      notify(call, {
        to,
        by: context,
        type: 'professional_reference',
        title: notice[0],
        message: `${cards.get(context.id)!.name} ${notice[1].replace('{menu}', menu)}`,
        entity: { type: 'professional_reference', id },
      });
    }
    // A reference that was public until now counts as well, or pages that show it would not be
    // told when it is hidden.
    announceProof(call, worker_id, author_id, wasPublic || row.is_public === 1);
    const reference = referenceRecords(db, [row])[0]!;
    return { ok: true as const, source_scope: 'connections' as const, reference };
  },
});
