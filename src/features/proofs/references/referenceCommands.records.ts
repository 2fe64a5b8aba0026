/*
 * Turns a choice made on screen into a command, sends it, and decides whether the answer matches.
 * `buildReferenceCommand` checks the choice against the loaded data and adds the revision it was
 * based on. `checkReferenceWrite` then compares the receipt with the command, and `showsReference`
 * looks for the same outcome in loaded lists. `referenceSteps` drives all of these, so a changed
 * step alters both what may be sent and what is accepted back. The two descriptors at the end plug
 * this into the proof workflow, for owners and for visitors.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { needed, rpc } from '#backend/operation.records.ts';
import { type Checked, oneOf } from '#core/data/exact.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import {
  apartFrom,
  type LiveService,
  type ProofKindDescriptor,
  refuseChoice,
  visitOf,
} from '../workflow/workflow.records.ts';
import {
  highlightedSkills,
  invalidReferenceReceipt as code,
  isAbout,
  mayBeAsked,
  ownerReferences,
  publicReferences,
  referenceReceipt,
  type ReferencesData,
  referenceText,
  requestMessage,
} from './reference.records.ts';

/** Who may take each step, from which status, and where it leads. */
export const referenceSteps = {
  submit: { by: 'author', from: 'requested', to: 'submitted' },
  decline: { by: 'author', from: 'requested', to: 'rejected' },
  withdraw: { by: 'target', from: 'requested', to: 'withdrawn' },
  accept: { by: 'target', from: 'submitted', to: 'accepted' },
  reject: { by: 'target', from: 'submitted', to: 'rejected' },
  set_visibility: { by: 'target', from: 'accepted', to: 'accepted' },
} as const;

export interface WrittenReference {
  reference_text: string;
  highlighted_skills: string[];
  relationship_type?: string;
  relationship_label?: string;
  role_at_time?: string;
  organization_name?: string;
  worked_from?: string;
  worked_to?: string;
}

/**
 * Making `is_public` a member of two steps alone matters later: the receipt check looks for its
 * presence to decide whether visibility must match.
 */
export type ReferenceStep =
  | ({ action: 'submit' } & WrittenReference)
  | { action: 'decline' | 'withdraw' | 'reject' }
  | { action: 'accept' | 'set_visibility'; is_public: boolean };

/**
 * A request names an author instead of a reference id, because the pair may have no reference yet.
 */
export type ReferenceChoice =
  | (ReferenceStep & { reference_id: string })
  | {
      action: 'request';
      author_context_type: ProfileTarget['context_type'];
      author_context_id: string;
      request_message: string;
    };

const scoped = { source_scope: 'connections' } as const;
/**
 * `expected_revision` is the revision the person saw when choosing. The receipt must be exactly
 * one higher.
 */
type ReferenceCommand = ReferenceChoice & typeof scoped & { expected_revision: number };

const askedAuthor = (choice: ReferenceChoice & { action: 'request' }): ProfileTarget => ({
  context_type: choice.author_context_type,
  context_id: choice.author_context_id,
});

/** Why a reference can no longer take this step, if so. */
function obstacleTo(
  { action }: ReferenceStep,
  row: ReferencesData['received'][number] | undefined,
): string | null {
  if (!row) return 'Questa referenza non è più disponibile.';
  // Catches a row that moved on since it was shown: accepting needs `submitted`, so a row already
  // `rejected` gives this message.
  if (row.status !== referenceSteps[action].from) {
    return 'Questa referenza è già stata aggiornata, forse da un altro dispositivo.';
  }
  // Without a standing connection no step on an existing reference goes through, not even
  // declining or withdrawing.
  if (row.is_verified_relationship) return null;
  const verb = action === 'submit' ? 'inviare' : 'modificare';
  return `${apartFrom(row.author)}: la referenza non si può ${verb}.`;
}

/**
 * Checks run from the most telling reason to the plainest: a missing row or author and a wrong
 * status have their own message, while badly formed text is refused with the code alone.
 * `refuseChoice` has to end the call, since the lines after it use the values just checked.
 */
export function buildReferenceCommand(
  data: ReferencesData,
  choice: ReferenceChoice,
): ReferenceCommand {
  if (choice.action === 'request') {
    const asked = askedAuthor(choice);
    const author = data.eligible_authors.find((one) => isSameContext(one, asked));
    if (!author) refuseChoice(code, `${apartFrom(asked)}: la richiesta non si può inviare.`);
    if (!mayBeAsked(author)) refuseChoice(code, 'Hai già chiesto una referenza a questo profilo.');
    if (!requestMessage(choice.request_message)) refuseChoice(code);
    // Takes the revision of the pair's earlier reference, or 0 without one. A first request thus
    // expects 0 and its receipt must say 1; after a rejection at revision 4 the new request must
    // come back as 5.
    return { ...choice, ...scoped, expected_revision: author.reference_revision };
  }
  const { by } = referenceSteps[choice.action];
  // Authors act on what they have to write, targets on what they received. An id found in the
  // other list counts as unavailable.
  const rows = by === 'author' ? data.to_write : data.received;
  const row = rows.find(({ id }) => id === choice.reference_id);
  const obstacle = obstacleTo(choice, row);
  // `obstacleTo` returns a message for a missing row, so `obstacle` is set whenever this branch
  // runs; testing `row` as well narrows its type for the return.
  if (!row || obstacle) refuseChoice(code, obstacle!);
  const isWellWritten =
    choice.action !== 'submit' ||
    (referenceText(choice.reference_text) && highlightedSkills(choice.highlighted_skills));
  if (!isWellWritten) refuseChoice(code);
  return { ...choice, ...scoped, expected_revision: row.revision };
}

/**
 * Submitting a row at revision 1 expects 1, so the receipt must carry the same id, revision 2,
 * status `submitted` and the acting context as author. For steps taken by the target, the
 * reference must be about the acting context instead.
 */
function checkReferenceWrite(
  { reference }: Checked<typeof referenceReceipt>,
  sent: ReferenceCommand & ProfileTarget,
): boolean {
  // A receipt without an author fails here, which refuses it for requests and for the author's
  // steps. The target's steps do not ask.
  const isBy = (who: ProfileTarget) => !!reference.author && isSameContext(reference.author, who);
  if (reference.revision !== sent.expected_revision + 1) return false;
  if (sent.action === 'request') {
    return reference.status === 'requested' && isAbout(reference, sent) && isBy(askedAuthor(sent));
  }
  const { by, to } = referenceSteps[sent.action];
  return (
    reference.id === sent.reference_id &&
    reference.status === to &&
    (by === 'author' ? isBy(sent) : isAbout(reference, sent)) &&
    (!('is_public' in sent) || reference.is_public === sent.is_public)
  );
}

/** Whether the references show that a command was carried out. */
function showsReference(
  { received, to_write, eligible_authors }: ReferencesData,
  sent: ReferenceCommand,
  acting: ProfileTarget,
): boolean {
  if (sent.action === 'request') {
    // It may have been answered since.
    const author = eligible_authors.find((one) => isSameContext(one, askedAuthor(sent)));
    // Greater, not exactly one more: a request sent at 2 makes 3, and an answer makes 4, which
    // still proves that the request arrived. An author no longer in the list proves nothing.
    return author !== undefined && author.reference_revision > sent.expected_revision;
  }
  // Applies the receipt check to loaded rows, so the revision must be exactly one higher. A row
  // that has moved on twice does not count as proof.
  return [...received, ...to_write].some((reference) =>
    checkReferenceWrite({ ok: true, ...scoped, reference }, { ...sent, ...acting }),
  );
}

const request = (name: string, members: readonly string[]) =>
  rpc(
    name,
    'INVALID_CONTEXT',
    [
      needed('source_scope', oneOf('connections'), 'REFERENCE_SCOPE_NOT_MIGRATED', 501),
      passed('context_type', 'context_id', ...members),
    ],
    { members: 'any' },
  );

type ReferencesQuestion = ProfileTarget & typeof scoped & Partial<Omit<Visit, keyof ProfileTarget>>;
type Visit = ReturnType<typeof visitOf>;

/**
 * `view_mode` picks the rule for a read: set, the reply must suit a visitor; absent, it must be
 * the owner's. Both rules are built from the question, so a reply about another context is
 * refused. For `manage` the receipt's shape is checked first and then compared with what was sent.
 */
export const referenceCalls = {
  getData: call<ReferencesQuestion>(
    request('get_professional_references_data', [
      'viewer_context_type',
      'viewer_context_id',
      'view_mode',
      'preview_as_visitor',
    ]),
  ).repliesTo((asked) => (asked.view_mode ? publicReferences : ownerReferences)(asked), code),
  manage: call<ReferenceCommand & ProfileTarget>(
    request('manage_professional_reference', [
      'action',
      'author_context_type',
      'author_context_id',
      'reference_id',
      'expected_revision',
      'request_message',
      'reference_text',
      'relationship_type',
      'relationship_label',
      'role_at_time',
      'organization_name',
      'highlighted_skills',
      'worked_from',
      'worked_to',
      'is_public',
    ]),
  )
    .replies(referenceReceipt, code)
    .where(checkReferenceWrite),
};
export type ReferenceService = Operations<typeof referenceCalls> & LiveService;

export const referenceDescriptor: ProofKindDescriptor<
  ReferenceService,
  ReferencesData,
  ReferenceChoice,
  ReferenceCommand
> = {
  key: 'reference',
  // The acting context is sent twice, as the subject and as the viewer, because owners read their
  // own references. Leaving out `view_mode` selects the owner's rule.
  list(service, { acting, guard }) {
    const { context_type: viewer_context_type, context_id: viewer_context_id } = acting;
    return service.getData({ ...acting, ...scoped, viewer_context_type, viewer_context_id }, guard);
  },
  operation: buildReferenceCommand,
  // Commands carry no `context_type` or `context_id`, so spreading them last does not overwrite
  // the acting context.
  write: (service, command, acting) => service.manage({ ...acting, ...command }),
  shows: showsReference,
};

/**
 * Reading only: it has no operation, write or shows, and the subject and viewer come from
 * `visitOf`.
 */
export const publicReferenceDescriptor: ProofKindDescriptor<ReferenceService, ReferencesData> = {
  key: 'reference-public',
  list: (service, read) => service.getData({ ...visitOf(read), ...scoped }, read.guard),
};
