/*
 * Runs the alias and place search adapters against a fake client that records what is sent and
 * answers with a reply of the test's choosing. The alias half checks how names and ids are put
 * into the request and which error replies pass as answers. The places half goes through facade
 * and adapter together, so its limits hold for the pair and not for either one alone.
 */
import { describe, expect, it } from 'vitest';
import { createAliasAdapter } from './alias.adapter.ts';
import { fakeClient } from './caller.fixtures.ts';
import {
  createLocationSearchAdapter,
  createLocationSearchFacade,
} from './locationSearch.adapter.ts';

describe('aliases', () => {
  it('resolves the bare alias, without a session', async () => {
    const { client, sent } = fakeClient();
    await createAliasAdapter(client).resolvePublic({ alias: ' @Sara.Rossi ' });
    expect(sent).toEqual([{ name: 'resolve_public_alias', body: { alias: 'sara.rossi' } }]);
  });

  // `context_id` and `worker_profile_id` are absent, so `workerId` comes next and `profile_id` is
  // never reached.
  it('reads the status under the first id that is given', async () => {
    const { client, sent } = fakeClient();
    await createAliasAdapter(client).getWorkerStatus({ profile_id: 'p', workerId: 'w' });
    expect(sent[0]?.body).toEqual({ context_id: 'w' });
  });

  it('takes only "it is taken" for an answer that reports an error', async () => {
    const taken = {
      alias: 'sara',
      available: false,
      valid: true,
      errorType: 'taken',
      error: 'Alias già in uso',
    };
    const ask = (data: object) =>
      createAliasAdapter(fakeClient(() => ({ data })).client).checkAvailability({ alias: 'sara' });
    await expect(ask(taken)).resolves.toEqual(taken);
    const unavailable = { code: 'BACKEND_UNAVAILABLE' };
    // The alias still matches here, so the contradiction between `available: true` and the error
    // is what refuses it; the next case is a sound answer about another alias.
    await expect(ask({ ...taken, available: true })).rejects.toMatchObject(unavailable);
    await expect(ask({ ...taken, alias: 'other' })).rejects.toMatchObject(unavailable);
  });
});

describe('places', () => {
  const scope = { accountId: 'me', contextType: 'worker', contextId: 'w' } as const;
  const search = (data: unknown) => {
    const page = fakeClient(() => ({ data }));
    return {
      ...page,
      places: createLocationSearchFacade(createLocationSearchAdapter(page.client)),
    };
  };
  // `lat` is there to be dropped: the search must hand on nothing but the label.
  const found = (...labels: string[]) => ({
    success: true,
    items: labels.map((label) => ({ label, lat: 45 })),
  });

  // A label of 200 characters still passes, while the refusals below start at 201.
  it('sends the trimmed query and gives back labels only', async () => {
    const { places, sent } = search(found('Milano', 'a'.repeat(200)));
    const { items } = await places.search({ query: ' mil ', scope });
    expect(items).toEqual([{ label: 'Milano' }, { label: 'a'.repeat(200) }]);
    const body = { query: 'mil', context_type: 'worker', context_id: 'w' };
    expect(sent[0]).toMatchObject({ name: 'location-search', body });
  });

  // The length counts after trimming: ` mi ` has four characters but only two that matter, while `
  // mil ` above goes through.
  it.each([
    ['too short', ' mi ', scope],
    ['too long', 'm'.repeat(161), scope],
    ['a control character', 'mil\u0000ano', scope],
    ['no context', 'milano', { ...scope, contextId: '' }],
  ])('sends nothing: %s', async (_name, query, scope) => {
    const { places, sent } = search(found('Milano'));
    await expect(places.search({ query, scope })).rejects.toMatchObject({ status: 400 });
    expect(sent).toEqual([]);
  });

  // One bad label refuses the whole reply instead of being left out, and `success: 1` shows that a
  // truthy value is not enough.
  it.each([
    ['six places', found('a', 'b', 'c', 'd', 'e', 'f')],
    ['a blank label', found('Milano', '  ')],
    ['a label too long', found('a'.repeat(201))],
    ['no success', { ...found('Milano'), success: 1 }],
  ])('refuses a reply with %s', async (_name, reply) => {
    const refused = { message: 'LOCATION_LOOKUP_UNAVAILABLE', status: 503 };
    const { places } = search(reply);
    await expect(places.search({ query: 'milano', scope })).rejects.toMatchObject(refused);
  });

  // The abort falls while the reply is being made, so a valid answer arrives and must still be
  // refused.
  it('gives nothing once the search was aborted', async () => {
    const abort = new AbortController();
    const page = fakeClient(() => {
      abort.abort();
      return { data: found('Milano') };
    });
    const places = createLocationSearchFacade(createLocationSearchAdapter(page.client));
    const search = places.search({ query: 'milano', scope }, { signal: abort.signal });
    await expect(search).rejects.toMatchObject({ status: 503 });
  });
});
