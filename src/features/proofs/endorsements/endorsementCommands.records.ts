/*
 * Turns a choice made on screen into a command, sends it and checks the answer.
 * buildEndorsementCommand holds the choice against the loaded list and either refuses it or adds
 * the worker and the expected revision. The service sends the result, and a receipt counts only if
 * it matches what was sent. showsEndorsement looks for the same effect in a list instead. The
 * descriptors hand these functions to the workflow, one for each kind of list.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { needed, notMigrated, rpc } from '#backend/operation.records.ts';
import { also, type Checked, checkReply, oneOf } from '#core/data/exact.ts';
import { type ProfileTarget, isSameContext } from '#core/routing/paths.ts';
import {
  apartFrom,
  type LiveService,
  type ProofKindDescriptor,
  refuseChoice,
} from '../workflow/workflow.records.ts';
import {
  endorsementComment,
  type EndorsementList,
  endorsementListFor,
  type EndorsementQuestion,
  endorsementReceipt,
  hasItsSource,
  invalidEndorsementReceipt as code,
  isStanding,
  type SkillEndorsement,
} from './endorsement.records.ts';

export type EndorsementStep =
  | { action: 'revoke' }
  | { action: 'moderate'; decision: 'approved' | 'rejected'; is_public: boolean }
  | { action: 'set_visibility'; is_public: boolean };

export type EndorsementChoice =
  | { action: 'create'; skill_key: string; comment: string }
  | (EndorsementStep & { endorsement_id: string });

/**
 * Spread into each request below, because the operation requires source_scope.
 */
const scoped = { source_scope: 'connections' } as const;
type EndorsementCommand = EndorsementChoice & {
  worker_profile_id: string;
  /**
   * The revision the choice was based on; a receipt must show exactly one more.
   */
  expected_revision: number;
};

/** What the state of an endorsement allows, whoever asks. */
export function allowsStep(row: SkillEndorsement, step: EndorsementStep): boolean {
  // Withdrawing needs no source, so it still works after the connection or the skill is gone.
  if (step.action === 'revoke') return isStanding(row);
  if (step.action === 'moderate') {
    // A missing source prevents accepting but not rejecting.
    return row.status === 'pending' && (step.decision === 'rejected' || hasItsSource(row));
  }
  // Likewise it prevents showing but not hiding.
  return row.status === 'approved' && (!step.is_public || hasItsSource(row));
}

/** Why the state of an endorsement does not allow a step. */
function obstacleTo(row: SkillEndorsement, step: EndorsementStep): string {
  // Moderating starts from pending and changing visibility from approved; any other status means
  // the row has moved on. A refused withdrawal has just one cause, a row that no longer stands, so
  // it gets the same message.
  const hasMoved = row.status !== (step.action === 'moderate' ? 'pending' : 'approved');
  if (step.action === 'revoke' || hasMoved) {
    return 'Questa conferma è già stata aggiornata, forse da un altro dispositivo.';
  }
  // The status fits by now, so only the source can be missing. If the skill is still current, it
  // must be the relationship.
  const why = row.skill_current ? apartFrom(row.author) : 'La competenza non è più nel tuo profilo';
  return `${why}: la conferma non si può ${step.action === 'moderate' ? 'accettare' : 'mostrare'}.`;
}

/**
 * Changing visibility leaves the status as it was, and it is only allowed on approved rows.
 */
export function statusAfter(choice: EndorsementChoice) {
  if (choice.action === 'moderate') return choice.decision;
  return ({ create: 'pending', revoke: 'revoked', set_visibility: 'approved' } as const)[
    choice.action
  ];
}

export function buildEndorsementCommand(
  { mode, skills, endorsements, worker_profile_id }: EndorsementList,
  choice: EndorsementChoice,
): EndorsementCommand {
  if (choice.action === 'create') {
    const isOfSkill = ({ skill_key }: { skill_key: string }) => skill_key === choice.skill_key;
    // An earlier rejected or revoked row passes its revision on. If it stands at 2, the new
    // command expects 2 and its receipt must show 3; without such a row it expects 0 and the
    // receipt shows 1.
    const last = endorsements.find(isOfSkill);
    if (!skills.some(isOfSkill)) refuseChoice(code, 'Questa competenza non è più nel profilo.');
    if (last && isStanding(last)) refuseChoice(code, 'Hai già confermato questa competenza.');
    if (mode !== 'list_target' || !endorsementComment(choice.comment)) refuseChoice(code);
    const expected_revision = last?.revision ?? 0;
    // The worker is set here: only list_target gets this far, and its descriptor asks for a worker
    // that the reply must repeat.
    return { ...choice, worker_profile_id: worker_profile_id!, expected_revision };
  }
  const row = endorsements.find(({ id }) => id === choice.endorsement_id);
  // Withdrawing belongs to the sender's lists, moderating and visibility to the recipient's. A row
  // found in the wrong kind of list is refused like a missing one.
  const modes = choice.action === 'revoke' ? ['list_target', 'list_authored'] : ['list_incoming'];
  if (!row || !modes.includes(mode)) {
    refuseChoice(code, 'Questa conferma non è più disponibile.');
  }
  if (!allowsStep(row, choice)) refuseChoice(code, obstacleTo(row, choice));
  // A rejection is sent as private even if the choice says otherwise. Worker and revision come
  // from the row, since an authored list has no worker of its own.
  return {
    ...choice,
    ...(choice.action === 'moderate' && choice.decision === 'rejected' && { is_public: false }),
    worker_profile_id: row.worker_profile_id,
    expected_revision: row.revision,
  };
}

type Sent = EndorsementCommand & ProfileTarget;

/**
 * The acting context must be the author for creating and withdrawing, and the worker for
 * moderating and visibility.
 */
function confirms({ endorsement: row }: Checked<typeof endorsementReceipt>, sent: Sent): boolean {
  const actor: ProfileTarget =
    sent.action === 'create' || sent.action === 'revoke'
      ? row.author
      : { context_type: 'worker', context_id: row.worker_profile_id };
  // A command without is_public must end in a private row, so withdrawing a public endorsement
  // also has to hide it. A new endorsement has no id yet and is matched by its skill.
  return (
    row.revision === sent.expected_revision + 1 &&
    row.worker_profile_id === sent.worker_profile_id &&
    row.status === statusAfter(sent) &&
    row.is_public === ('is_public' in sent && sent.is_public) &&
    isSameContext(actor, sent) &&
    (sent.action === 'create' ? row.skill_key === sent.skill_key : row.id === sent.endorsement_id)
  );
}

/** Whether the list shows that a command was carried out. */
function showsEndorsement(list: EndorsementList, sent: EndorsementCommand, acting: ProfileTarget) {
  // A create sent with 0 is still recognised when its row was approved since and stands at 2.
  // Other commands need the exact next revision: a moderation sent with 1 is not recognised in a
  // row at 3.
  return list.endorsements.some((endorsement) =>
    sent.action === 'create'
      ? // It may have been decided on since.
        endorsement.skill_key === sent.skill_key && endorsement.revision > sent.expected_revision
      : confirms({ ok: true, ...scoped, endorsement }, { ...sent, ...acting }),
  );
}

const listed = (data: unknown, asked: EndorsementQuestion) =>
  checkReply(endorsementListFor(asked), data, code);
/**
 * A well-formed receipt for another row, actor or revision fails under the same code as a
 * malformed one.
 */
const confirmed = (data: unknown, sent: Sent) =>
  checkReply(
    also(endorsementReceipt, (reply) => confirms(reply, sent)),
    data,
    code,
  );

/**
 * The action picks the check for the reply: the four list actions are compared with the question,
 * the four changes with the command.
 */
export const endorsementCalls = {
  manageConnectionEndorsements: call<(EndorsementQuestion | Sent) & typeof scoped>(
    rpc(
      'manage_skill_endorsements',
      'INVALID_CONTEXT',
      [
        needed('source_scope', oneOf('connections'), 'ENDORSEMENT_SCOPE_NOT_MIGRATED', 501),
        passed('context_type', 'context_id', 'worker_profile_id', 'action', 'preview_as_visitor'),
        passed('skill_key', 'comment', 'endorsement_id', 'expected_revision'),
        passed('decision', 'is_public'),
      ],
      { members: 'any' },
    ),
  ).readsByAction({
    list_target: listed,
    list_incoming: listed,
    list_authored: listed,
    list_public: listed,
    create: confirmed,
    revoke: confirmed,
    moderate: confirmed,
    set_visibility: confirmed,
  }),
  ...notMigrated(
    ['manageEndorsements', 'manageSkillEndorsements', 'linkProfessionalReference'],
    () => 'EVIDENCE_NOT_MIGRATED',
  ),
};

type Manage = Operations<typeof endorsementCalls>['manageConnectionEndorsements'];
export type EndorsementService = Record<'getData' | 'manage', Manage> & LiveService;

type Descriptor = ProofKindDescriptor<
  EndorsementService,
  EndorsementList,
  EndorsementChoice,
  EndorsementCommand
>;

export const endorsementDescriptor: Descriptor = {
  key: 'endorsement',
  // Without a target the acting context is itself the worker, and its received endorsements are
  // read.
  list(service, { acting, target, guard }) {
    const action = target ? 'list_target' : 'list_incoming';
    const worker_profile_id = (target ?? acting).context_id;
    return service.getData({ ...acting, ...scoped, action, worker_profile_id }, guard);
  },
  operation: buildEndorsementCommand,
  // The command is spread last, so its own fields win over the context's.
  write: (service, command, acting) => service.manage({ ...acting, ...scoped, ...command }),
  shows: showsEndorsement,
};

export const authoredEndorsementDescriptor: Descriptor = {
  ...endorsementDescriptor,
  key: 'endorsement-authored',
  // No worker is named, so the reply must carry null for it. Of the inherited commands only
  // withdrawing can be built from this list; the others require a different mode.
  list: (service, { acting, guard }) =>
    service.getData({ ...acting, ...scoped, action: 'list_authored' }, guard),
};

export const publicEndorsementDescriptor: ProofKindDescriptor<EndorsementService, EndorsementList> =
  {
    key: 'endorsement-public',
    // A target is required, as its id names the worker. The acting context is still sent as the
    // one who asks.
    list(service, { acting, target, previewAsVisitor, guard }) {
      const whose = { worker_profile_id: target!.context_id, preview_as_visitor: previewAsVisitor };
      return service.getData({ ...acting, ...scoped, ...whose, action: 'list_public' }, guard);
    },
  };
