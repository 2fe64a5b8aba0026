/*
 * Turns the choices made in the evidence sheet into backend commands, sends them and judges from a
 * later read whether they took effect. A choice is first checked against the snapshot on screen,
 * then given the revision of what was seen, and sent to one of three service methods. Replies to
 * link commands must echo what was sent. Afterwards only the half of the snapshot that the command
 * could touch is read again. The descriptor at the end ties these steps together for the proof
 * workflow.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { passed } from '#backend/commandParts.records.ts';
import { needed, part, rpc } from '#backend/operation.records.ts';
import { also, checkReply, flag, having, maybe, oneOf, text } from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import {
  participationOf,
  type RadarParticipationRead,
} from '#features/network/consent/radarConsent.records.ts';
import {
  buildParticipationUpdate,
  type RadarConsentService,
  type RadarParticipation,
} from '../radar-consent/consent.records.ts';
import type { PracticalService, TestConsent } from '../practical/testCalls.records.ts';
import { type ProofKindDescriptor, refuseChoice } from '../workflow/workflow.records.ts';
import {
  type EvidenceConsent,
  type EvidenceLink,
  type EvidenceType,
  evidenceType,
  invalidOwnerEvidenceReceipt as code,
  isActiveLink,
  isTestSource,
  linkedSourceKey,
  linkValueMembers,
  type LinkValues,
  mayBack,
  type OwnerEvidenceCatalog,
  parseEvidenceCatalog,
  sourceKey,
  sourceScope,
  type SourceScope,
  workerContext,
} from './catalog.records.ts';

export interface SkillEvidenceSnapshot {
  catalog: OwnerEvidenceCatalog;
  radar: RadarParticipationRead;
}

interface LinkEnds {
  skill_key: string;
  evidence_type: EvidenceType;
  source_id: string;
}

type LinkChoice =
  | ({ action: 'link' } & LinkEnds & LinkValues)
  | ({ action: 'update'; link_id: string } & LinkValues)
  | { action: 'unlink'; link_id: string };

export type EvidenceChoice =
  | LinkChoice
  | ({ action: 'practical'; source_id: string } & EvidenceConsent)
  | ({ action: 'radar' } & RadarParticipation);

/**
 * Carries the revision of the catalog that the choice was made on, which lets the backend tell
 * whether it has changed since.
 */
type LinkCommand = LinkChoice & { source_scope: SourceScope; expected_catalog_revision: string };

type EvidenceCommand =
  | { method: 'manageEvidence'; payload: LinkCommand }
  | { method: 'managePracticalTest'; payload: TestConsent }
  | { method: 'manageRadarPreferences'; payload: ReturnType<typeof buildParticipationUpdate> };

function isPossible({ skills, sources, links }: OwnerEvidenceCatalog, choice: LinkChoice): boolean {
  // A new link brings its own ends; for the other actions they come from the active link with that
  // id. An id that is unknown or already revoked gives undefined, and the choice is refused.
  const ends: LinkEnds | undefined =
    choice.action === 'link'
      ? choice
      : links.find((link) => link.id === choice.link_id && isActiveLink(link));
  // A link whose skill or source is gone can still be removed.
  if (!ends || choice.action === 'unlink') return ends !== undefined;
  // Looked up by type and id together, for the choice itself and for a stored link alike, since
  // both have the same three members.
  const source = sources.find((one) => sourceKey(one) === linkedSourceKey(ends));
  return (
    source !== undefined &&
    mayBack(source, ends.skill_key) &&
    skills.some(({ key }) => key === ends.skill_key)
  );
}

/**
 * Builds without sending anything. The `refuseChoice` calls must not return: the lines after them
 * take it for granted that the test exists and the choice is possible.
 */
export function buildEvidenceCommand(
  { catalog, radar }: SkillEvidenceSnapshot,
  choice: EvidenceChoice,
): EvidenceCommand {
  if (choice.action === 'radar') {
    return { method: 'manageRadarPreferences', payload: buildParticipationUpdate(radar, choice) };
  }
  if (choice.action === 'practical') {
    const { source_id, visibility, use_for_matching } = choice;
    const test = catalog.sources.filter(isTestSource).find(({ id }) => id === source_id);
    if (!test) refuseChoice(code, 'Questa prova non è più disponibile.');
    // The test has a revision of its own, so this command is tied to that and not to the
    // catalog's.
    const ofTest = { practical_test_id: test.id, expected_revision: test.practical_revision };
    return {
      method: 'managePracticalTest',
      payload: { action: 'consent_matching', ...ofTest, visibility, use_for_matching },
    };
  }
  if (!isPossible(catalog, choice)) {
    refuseChoice(code, 'La competenza o la sua fonte non è più disponibile.');
  }
  // An unlink has no values to check. For the rest, a public note of 400 characters passes and one
  // of 401 is refused before any request is made.
  if (choice.action !== 'unlink' && !having(linkValueMembers)(choice)) refuseChoice(code);
  const { source_scope, catalog_revision: expected_catalog_revision } = catalog;
  return {
    method: 'manageEvidence',
    payload: { ...choice, source_scope, expected_catalog_revision },
  };
}

/** Whether the evidence shows that a command was carried out. */
function showsEvidence(
  { catalog, radar }: SkillEvidenceSnapshot,
  { method, payload }: EvidenceCommand,
): boolean {
  if (method === 'manageRadarPreferences') {
    const { participation, matching_permissions } = payload;
    return reflects(radar.preference, { participation, matching_permissions });
  }
  if (method === 'managePracticalTest') {
    const test = catalog.sources
      .filter(isTestSource)
      .find(({ id }) => id === payload.practical_test_id);
    // Judged by the revision alone: sent with 3, the command counts as carried out once the test
    // stands at 4 or higher. The consent values are not compared.
    return test !== undefined && test.practical_revision > payload.expected_revision;
  }
  // Revoked links must not count, or a removed link would still seem to be there.
  const links = catalog.links.filter(isActiveLink);
  if (payload.action === 'link') {
    // Matches skill and source, since the id of the new link is not known when it is asked for.
    // Its notes and consents are not compared.
    const isIt = (link: EvidenceLink) =>
      link.skill_key === payload.skill_key && linkedSourceKey(link) === linkedSourceKey(payload);
    return links.some(isIt);
  }
  const link = links.find(({ id }) => id === payload.link_id);
  // Holds both when the link is gone from the catalog and when it is listed as revoked or
  // rejected.
  if (payload.action === 'unlink') return !link;
  const { public_note, owner_note, visibility, use_for_matching } = payload;
  // A test's own consent can allow less than was chosen.
  const consent = link?.evidence_type !== 'practical_test' && { visibility, use_for_matching };
  return reflects(link, { public_note, owner_note, ...consent });
}

/** What a change says of its link depends on the change. */
const changedLink = having({
  id: text(1),
  skill_key: maybe(text()),
  source_id: maybe(text()),
  evidence_type: maybe(evidenceType),
  verification_status: maybe(text()),
  visibility: maybe(text()),
  use_for_matching: maybe(flag),
});
export const linkReceipt = having({
  ok: oneOf(true),
  source_scope: sourceScope,
  link: changedLink,
});

function checkEvidenceAck(data: unknown, sent: LinkCommand) {
  // What is required of the reply depends on the action. A new link must repeat its skill, source
  // and type, as there is no earlier id to compare.
  const rule = also(linkReceipt, ({ source_scope, link }) => {
    if (source_scope !== sent.source_scope) return false;
    if (sent.action === 'link') {
      return (
        link.skill_key === sent.skill_key &&
        link.source_id === sent.source_id &&
        link.evidence_type === sent.evidence_type
      );
    }
    // A removal is acknowledged only if all three agree: revoked, private and out of matching. An
    // update needs just the right id, because its consents may come back narrowed.
    const isWithdrawn =
      link.verification_status === 'revoked' &&
      link.visibility === 'private' &&
      link.use_for_matching === false;
    return link.id === sent.link_id && (sent.action === 'update' || isWithdrawn);
  });
  return checkReply(rule, data, code);
}

type CatalogQuestion = { action: 'list'; source_scope: SourceScope };

/**
 * One backend function serves reading and writing, and the action picks the check for its reply. A
 * request without an action counts as `list`, while one without a valid scope is refused.
 */
export const evidenceCalls = {
  manageEvidence: call<(LinkCommand | CatalogQuestion) & ProfileTarget>(
    rpc(
      'manage_skill_evidence',
      'INVALID_WORKER_CONTEXT',
      [
        needed('source_scope', sourceScope, 'EVIDENCE_SCOPE_NOT_MIGRATED', 501),
        workerContext,
        part(['action'], ({ action = 'list' }) => ({ action })),
        passed('skill_key', 'evidence_type', 'source_id', 'link_id'),
        passed(...Object.keys(linkValueMembers), 'approved', 'expected_catalog_revision'),
      ],
      { members: 'any' },
    ),
  ).readsByAction({
    list: parseEvidenceCatalog,
    link: checkEvidenceAck,
    update: checkEvidenceAck,
    unlink: checkEvidenceAck,
  }),
};

/**
 * The sheet needs all three groups of operations, because each of its commands may go to a
 * different one.
 */
export type WorkerEvidenceService = Operations<typeof evidenceCalls> &
  PracticalService &
  RadarConsentService;

export const skillEvidenceDescriptor = (
  source_scope: SourceScope,
): ProofKindDescriptor<
  WorkerEvidenceService,
  SkillEvidenceSnapshot,
  EvidenceChoice,
  EvidenceCommand
> => ({
  key: `skill-evidence ${source_scope}`,
  async list(service, { acting, guard, after }) {
    // False on a first read too, which is why both conditions below also test `after`. A first
    // read fetches both halves; after a Radar command the catalog is carried over and the
    // preference is fetched; after any other command it is the reverse.
    const isAfterRadar = after?.command.method === 'manageRadarPreferences';
    // The reads run side by side, and if one fails the whole read fails, so a snapshot never has
    // just one half.
    const [catalog, radar] = await Promise.all([
      after && isAfterRadar
        ? after.data.catalog
        : service.manageEvidence({ ...acting, action: 'list', source_scope }, guard),
      after && !isAfterRadar
        ? after.data.radar
        : service.manageRadarPreferences({ ...acting, action: 'get' }, guard).then(participationOf),
    ]);
    return { catalog, radar };
  },
  operation: buildEvidenceCommand,
  shows: showsEvidence,
  // The method narrows the type of the payload, so each branch sends only what its operation
  // accepts. The Radar reply goes through `participationOf`, as it does when read.
  write(service, { method, payload }, acting) {
    if (method === 'manageEvidence') return service.manageEvidence({ ...acting, ...payload });
    if (method === 'managePracticalTest') {
      return service.managePracticalTest({ ...acting, ...payload });
    }
    return service.manageRadarPreferences({ ...acting, ...payload }).then(participationOf);
  },
});
