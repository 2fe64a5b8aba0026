import { createBackendError } from '#core/data/errors.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { type Cursor, radarPageSize } from '../radar/radar.records.ts';
import {
  type MatchFilters,
  validateMatchPage,
  validateMatchResponse,
  validateMatchRow,
} from './match.records.ts';

export interface MatchService {
  instantMatches(command: object): Promise<{ data: unknown }>;
  matchAction(command: object): Promise<{ data: unknown }>;
}

/** The suggestions of one context, checked. */
export function matchesOf(service: MatchService, acting: Acting) {
  async function act(action: 'get' | 'interest', match_id: string) {
    const { data } = await service.matchAction({ ...acting, action, match_id });
    return validateMatchRow(validateMatchResponse(data, acting).match, acting, match_id);
  }
  return {
    async list(filters: MatchFilters, cursor: Cursor) {
      const command = { ...acting, ...filters, cursor, limit: radarPageSize };
      return validateMatchPage((await service.instantMatches(command)).data, acting);
    },
    get: (id: string) => act('get', id),
    async interest(id: string) {
      const match = await act('interest', id);
      if (!match.own_interest) throw createBackendError(503, 'INVALID_INTEREST_RECEIPT');
      return match;
    },
  };
}
