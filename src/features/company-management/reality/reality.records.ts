/*
 * Defines what a company may ask about its card and which replies are accepted. A command carries
 * the revision it was based on; the reply is first checked for shape and company, then for proof
 * that the command took effect. The same status table serves that receipt and the later comparison
 * of a card with a command. The rules for publishing stand here too.
 */
import { also, type Checked, checkReply, flag, having, oneOf } from '#core/data/exact.ts';
import { reflects } from '#core/data/reflects.ts';
import {
  ownRealityCard,
  type RealityStatement,
} from '#features/company-profile/reality/realityCard.records.ts';
import { conditionPermissions } from '../section/section.records.ts';

export const realityProjection = having({
  ok: oneOf(true),
  permissions: conditionPermissions,
  card: ownRealityCard,
  ccnl_policy: having({ has_active: flag }),
});
export type CompanyRealityProjection = Checked<typeof realityProjection>;

/**
 * Pausing and unpublishing carry no card, so they change the status alone and cannot save edits on
 * the way.
 */
export type RealityCardCommand =
  | { action: 'update'; card: RealityStatement }
  | { action: 'publish'; card: RealityStatement; attestation_confirmed: true }
  | { action: 'pause' | 'unpublish' };

/**
 * Reading needs no revision; each command must name the one it expects to replace.
 */
export type RealityRequest = { context_type: 'company'; context_id: string } & (
  | { action: 'get' }
  | (RealityCardCommand & { expected_revision: number })
);

/** Saving a draft withdraws a published card: others see only what was attested. */
export const realityStatusAfter = {
  update: 'draft',
  publish: 'published',
  pause: 'paused',
  unpublish: 'draft',
} as const;

/** Whether the card shows that a command was carried out. */
export const showsRealityCommand = ({ card }: CompanyRealityProjection, sent: RealityCardCommand) =>
  card.publication_status === realityStatusAfter[sent.action] &&
  (!('card' in sent) || reflects(card, sent.card));

export const emptyRealityStatement = {
  visibility: 'public',
  work_modes: [],
  contract_types: [],
  schedule_models: [],
  hiring_stages: [],
  response_target_days: null,
  interview_formats: [],
  compensation_transparency: 'always_range',
  overtime_policy: 'not_declared',
  growth_support: [],
  benefits: [],
  work_values: [],
  candidate_commitments: {},
  remote_policy: '',
  flexibility_policy: '',
  overtime_details: '',
  accessibility_commitment: '',
  inclusion_commitment: '',
  reality_note: '',
} satisfies RealityStatement;

/**
 * Contract types that count as employing someone. Other types never ask for an agreement.
 */
const employments = ['permanent', 'fixed_term', 'apprenticeship', 'temporary', 'seasonal'];

/** A published card says at least where and how people work; whoever employs them names an agreement. */
export function missingToPublish(
  { work_modes, contract_types }: Pick<RealityStatement, 'work_modes' | 'contract_types'>,
  hasAgreement: boolean,
) {
  const employs = contract_types.some((type) => employments.includes(type));
  // A key is present only when something is missing, so an empty object means ready to publish.
  // With one work mode, `['permanent']` and no agreement, the result holds `agreement` alone.
  return {
    ...(work_modes.length === 0 && { work_modes: 'Scegli almeno una modalità.' }),
    ...(contract_types.length === 0 && { contract_types: 'Scegli almeno un tipo.' }),
    ...(employs &&
      !hasAgreement && {
        agreement: 'Chi assume dipendenti indica il contratto collettivo applicato.',
      }),
  };
}
export type MissingToPublish = ReturnType<typeof missingToPublish>;

export const validateCompanyRealityProjection = (data: unknown, companyId: string) =>
  checkReply(
    also(realityProjection, ({ card }) => card.company_id === companyId),
    data,
    'INVALID_COMPANY_REALITY_PROJECTION',
  );

/** The reply to a command must show that very command carried out. */
export function readRealityReply(data: unknown, sent: RealityRequest) {
  const reply = validateCompanyRealityProjection(data, sent.context_id);
  if (sent.action === 'get') return reply;
  // The revision must rise by exactly one: after `expected_revision` 1 only version 2 passes. The
  // card's contents are not compared here; `showsRealityCommand` does that.
  const receipt = also(
    realityProjection,
    ({ card, permissions }) =>
      permissions.can_edit &&
      card.record_version === sent.expected_revision + 1 &&
      card.publication_status === realityStatusAfter[sent.action],
  );
  return checkReply(receipt, reply, 'INVALID_COMPANY_REALITY_RECEIPT');
}
