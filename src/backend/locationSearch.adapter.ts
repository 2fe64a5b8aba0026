import type { CallOptions } from '#core/data/currency.ts';
import { also, having, oneOf, readReply, text, wholeList } from '#core/data/exact.ts';
import type { ContextType } from '#core/identity/scope.ts';
import { type CallableClient, createBackendCaller } from './caller.ts';

interface LocationSearchCommand {
  query: string;
  scope: { accountId: string; contextType: ContextType; contextId: string };
}

interface LocationSearchOptions extends CallOptions {
  signal?: AbortSignal;
}

export interface LocationSearchService {
  /** Up to five names of places; fails rather than give a doubtful one. */
  search(
    command: LocationSearchCommand,
    options?: LocationSearchOptions,
  ): Promise<{ items: { label: string }[] }>;
}

// oxlint-disable-next-line no-control-regex
const controlCharacter = /[\u0000-\u001f\u007f]/;
const name = text(1, 200);
const label = also(text(), (value) => name(value.trim()) && !controlCharacter.test(value));
const places = having({ success: oneOf(true), items: wholeList(having({ label }), 5) });

function lookupUnavailable(status = 503): Error {
  return Object.assign(new Error('LOCATION_LOOKUP_UNAVAILABLE'), { status });
}

export function createLocationSearchAdapter(client: CallableClient) {
  const backend = createBackendCaller(client);
  return Object.freeze({
    async search(
      { expected_account_id, ...body }: { expected_account_id: string } & Record<string, unknown>,
      { assertCurrent, signal }: LocationSearchOptions = {},
    ): Promise<unknown> {
      const options = { expectedAccountId: expected_account_id, assertCurrent, signal };
      return (await backend.edge('location-search', body, options)).data;
    },
  });
}

export function createLocationSearchFacade(
  adapter: ReturnType<typeof createLocationSearchAdapter>,
): LocationSearchService {
  return Object.freeze<LocationSearchService>({
    async search({ query, scope }, options = {}) {
      const assertWanted = () => {
        options.assertCurrent?.();
        if (options.signal?.aborted) throw lookupUnavailable();
      };
      assertWanted();
      const wanted = query.trim();
      const { accountId, contextType, contextId } = scope;
      const isFit = wanted.length >= 3 && wanted.length <= 160 && !controlCharacter.test(wanted);
      if (!isFit || !accountId || !contextType || !contextId) throw lookupUnavailable(400);
      const answer = await adapter.search(
        {
          query: wanted,
          context_type: contextType,
          context_id: contextId,
          expected_account_id: accountId,
        },
        options,
      );
      assertWanted();
      const reply = readReply(places, answer);
      if (!reply) throw lookupUnavailable();
      return { items: reply.items.map(({ label }) => ({ label })) };
    },
  });
}
