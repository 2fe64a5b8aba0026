import {
  also,
  anything,
  between,
  type Checked,
  checkReply,
  distinct,
  flag,
  having,
  ifGiven,
  integer,
  maybe,
  nullable,
  oneOf,
  opportunityScope,
  optional,
  text,
  wholeList,
  dateTime,
} from '#core/data/exact.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import { suggestedJob } from '#features/jobs/announcement/job.records.ts';
import { leadsOn, pageEnd, radarPageSize } from '../radar/radar.records.ts';
import { textOf } from '../radar/radarLabels.records.ts';

export const matchStatusLabels = {
  suggested: 'Suggerimento',
  worker_interested: 'Interesse del lavoratore',
  employer_interested: 'Interesse dell’azienda',
  both_interested: 'Interesse reciproco',
  matched: 'Proposta avviata',
};
export type MatchStatus = keyof typeof matchStatusLabels;

export type ScoreBand = 'perfect' | 'good' | 'potential';
export function scoreBandOf(score: number): ScoreBand {
  if (score >= 80) return 'perfect';
  return score >= 60 ? 'good' : 'potential';
}

export const matchFilterLabels = {
  opportunity_scope: { all: 'Tutti', flash: 'Lavori Flash', career: 'Carriera' },
  score_band: { all: 'Tutti', perfect: '80–100', good: '60–79', potential: 'Meno di 60' },
};
export interface MatchFilters {
  opportunity_scope: 'all' | 'flash' | 'career';
  score_band: 'all' | ScoreBand;
}
export const defaultMatchFilters: MatchFilters = { opportunity_scope: 'all', score_band: 'all' };

const party = <Type extends string>(type: Type) =>
  having({
    context_type: oneOf(type),
    context_id: text(),
    name: optional(anything),
    avatar_asset_id: maybe(text()),
  });

export const matchRow = also(
  having({
    id: text(1),
    worker_profile_id: text(),
    job_author_context_id: text(),
    job_request_id: text(1),
    opportunity_scope: opportunityScope,
    match_score: between(0, 100),
    status: oneOf(...(Object.keys(matchStatusLabels) as MatchStatus[])),
    expires_at: dateTime,
    source_version: text(1),
    own_interest: flag,
    can_interest: flag,
    can_propose: flag,
    instant_apply_available: flag,
    application_id: nullable(text(1)),
    application_status: oneOf(null, 'in_attesa', 'accettata', 'rifiutata'),
    job: suggestedJob,
    worker: party('worker'),
    company: party('company'),
    ai_reasoning: ifGiven(text()),
  }),
  (one) =>
    (!one.can_interest || (!one.own_interest && one.status !== 'matched')) &&
    (!one.can_propose || (one.instant_apply_available && one.application_id === null)) &&
    (one.application_id === null) === (one.application_status === null) &&
    (one.status === 'matched') === isUnderWay(one.application_status) &&
    one.job.id === one.job_request_id &&
    one.job.opportunity_scope === one.opportunity_scope &&
    one.worker.context_id === one.worker_profile_id &&
    one.company.context_id === one.job_author_context_id,
);
export type SmartMatch = Checked<typeof matchRow>;

/** The other side by name, or by what it is. */
export const counterpartName = ({ company, worker }: SmartMatch, isWorker: boolean) =>
  isWorker ? textOf(company.name) || 'Azienda' : textOf(worker.name) || 'Lavoratore';

export const isUnderWay = (applicationStatus: string | null | undefined) =>
  applicationStatus === 'in_attesa' || applicationStatus === 'accettata';

export function validateMatchResponse(data: unknown, viewer: ProfileTarget) {
  const envelope = having({
    ok: oneOf(true),
    context_type: oneOf(viewer.context_type),
    context_id: oneOf(viewer.context_id),
    match: optional(anything),
  });
  return checkReply(envelope, data, 'INVALID_MATCH_RESPONSE');
}

const detailed = having({ ai_reasoning: text(), job: having({ revision: integer(1) }) });

/** With `detailId` the row must be that suggestion in full; without, it must hold no reasoning. */
export function validateMatchRow(row: unknown, viewer: ProfileTarget, detailId?: string) {
  const rule = also(
    matchRow,
    (one) =>
      one[viewer.context_type].context_id === viewer.context_id &&
      (detailId ? one.id === detailId && detailed(one) : !('ai_reasoning' in one)),
  );
  return checkReply(rule, row, 'INVALID_MATCH_ROW');
}

export function validateMatchPage(data: unknown, viewer: ProfileTarget) {
  const { ok, context_type, context_id } = validateMatchResponse(data, viewer);
  const rows = distinct(wholeList(having({ id: anything }), radarPageSize), ({ id }) => id);
  const rule = also(
    having({ matches: rows, generation_available: oneOf(false), ...pageEnd }),
    (one) => leadsOn(one, { context_type, context_id, id: one.matches.at(-1)?.id }),
  );
  const page = checkReply(rule, data, 'INVALID_MATCH_PAGE');
  const matches = page.matches.map((row) => validateMatchRow(row, viewer));
  return { ...page, ok, context_type, context_id, matches };
}
export type MatchPage = ReturnType<typeof validateMatchPage>;
