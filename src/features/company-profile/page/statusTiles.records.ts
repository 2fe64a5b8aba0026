/*
 * Turns a company's reality summary, agreement counts and verification into short texts with a
 * tone for status tiles. Each function is pure and returns at the first case that fits, so the
 * order of the tests is part of the result.
 */
import { counted, formatNumber, missing } from '#core/display/format.ts';
import type { CollectiveAgreementSummary } from '../agreements/agreement.records.ts';
import type { RealitySummary } from './projection.records.ts';

export interface TileState {
  value: string;
  tone?: 'default' | 'positive' | 'attention';
  detail?: string;
}

const good = (value: string, detail: string): TileState => ({ value, tone: 'positive', detail });
const toSee = (value: string, detail: string): TileState => ({ value, tone: 'attention', detail });

export function realityTileState(summary: RealitySummary | null | undefined, isOwner: boolean) {
  // A null or missing summary leaves all five undefined, which falls through to "Da fare".
  const { published, visibility, status, available, response_target_days: days } = summary ?? {};
  // The two audience cases must precede the plain `published` one, which would otherwise answer
  // for them.
  if (isOwner && published && visibility === 'private') {
    return toSee('Solo azienda', 'Controlla la privacy della sezione');
  }
  if (isOwner && published && visibility === 'followers') {
    return good('Collegamenti', 'Visibilità limitata alla rete');
  }
  if (published) {
    // Zero days reads like no target at all and gives "Condizioni consultabili".
    return good(
      'Pubblica',
      days ? `Risposta entro ${counted(days, 'giorno', 'giorni')}` : 'Condizioni consultabili',
    );
  }
  if (isOwner && status === 'paused') return toSee('In pausa', 'Non visibile ai visitatori');
  if (isOwner && available) return toSee('Bozza', 'Completa e pubblica');
  return toSee('Da fare', 'Condizioni non pubblicate');
}

export function ccnlTileState(summary?: Partial<CollectiveAgreementSummary> | null): TileState {
  if (!summary) return { value: missing };
  const { configured_count: configured, verified_count: verified } = summary;
  // Zero or an absent count shows the placeholder with an explanation; without any summary the
  // placeholder stands alone.
  if (!configured) return { value: missing, detail: 'Nessun contratto pubblico' };
  return good(
    formatNumber(configured),
    verified ? counted(verified, 'verificato', 'verificati') : "Dichiarati dall'azienda",
  );
}

export function verificationTileState(isVerified: boolean, isOwner: boolean): TileState {
  if (isVerified) return good('Verificata', 'Identità confermata');
  return isOwner
    ? toSee('Da fare', 'Conferma identità')
    : toSee('Non verificata', 'Identità non confermata');
}
