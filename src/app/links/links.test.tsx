/*
 * Follows an address on its way to a profile on screen: parsed into a target or an alias, checked
 * against the backend's reply, and shown by the resolver. The first two steps are called as plain
 * functions, with null standing for an address that names no profile. The third is rendered with a
 * service whose answers the test holds, so it waits for headings or settles promises inside act.
 */
import { act, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { AliasProfileResolver } from './AliasProfileResolver.tsx';
import { checkAliasTarget, parsePublicProfileEntry } from './publicProfileEntry.ts';

/**
 * The base only makes a relative address parseable. The parser takes the path and the query from
 * the URL, so a fragment such as #top never reaches it.
 */
const entryOf = (address: string) => parsePublicProfileEntry(new URL(address, location.origin));
const worker = { context_type: 'worker', context_id: 'w1' };
const company = { context_type: 'company', context_id: 'c1' };

describe('which profile an address names', () => {
  it.each([
    ['/@Xy.Z12/', { alias: 'xy.z12', companyOnly: false }],
    ['/Profile/xyz', { alias: 'xyz', companyOnly: false }],
    ['/profile/@xyz', { alias: 'xyz', companyOnly: false }],
    ['/Azienda/@xyz/', { alias: 'xyz', companyOnly: true }],
    ['/ProfiloLavoratore?alias=x12', { alias: 'x12', companyOnly: false }],
    ['/profilolavoratore/?profileId=w1', { target: worker }],
    ['/ProfiloLavoratore?workerId=w1', { target: worker }],
    ['/ProfiloAzienda?companyId=c1', { target: company }],
    ['/azienda/xyz', null],
    ['/@ab', null],
    ['/@xyz?utm_source=posta#top', { alias: 'xyz', companyOnly: false }],
    ['/ProfiloLavoratore?fbclid=7&alias=x12', { alias: 'x12', companyOnly: false }],
    ['/ProfiloAzienda?companyId=c1&utm_source=posta#top', { target: company }],
    ['/ProfiloLavoratore?workerId=w1&workerId=w2', null],
    ['/ProfiloLavoratore?workerId=w/1', null],
    ['/ProfiloLavoratore', null],
    ['/Home', null],
  ])('%s', (address, entry) => {
    // Two workerId parameters give null because both survive the filter by name, whereas fbclid is
    // filtered out before the count. /azienda/xyz fails because the company pattern demands the @.
    expect(entryOf(address)).toEqual(entry);
  });
});

describe('the backend’s answer to an alias', () => {
  const answer = { ok: true, alias: 'xyz', ...worker };
  const entry = { alias: 'xyz', companyOnly: false };
  it('names the profile', () => {
    expect(checkAliasTarget({ data: answer }, entry)).toEqual(worker);
  });
  it.each([
    ['another alias', { ...answer, alias: 'abc' }, entry],
    ['a worker for a company’s address', answer, { ...entry, companyOnly: true }],
    ['an id that fits no address', { ...answer, context_id: 'w/1' }, entry],
    ['a refusal', { ...answer, ok: false }, entry],
  ])('is refused for %s', (_name, reply, asked) => {
    // The four refusals share one code, which isMissingProfile counts as a missing profile, just
    // like a 404.
    expect(() => checkAliasTarget(reply, asked)).toThrow('INVALID_PUBLIC_ALIAS_TARGET');
  });
});

describe('AliasProfileResolver', () => {
  const answer = { ok: true, alias: 'xyz', ...worker };
  // Returns an element instead of rendering it, so that a test can hand a second one with another
  // identityKey to rerender and keep the component mounted.
  const open = (resolvePublic: () => Promise<unknown>, address = '/@xyz', identityKey = 'me') => (
    <AliasProfileResolver
      entry={entryOf(address)}
      service={{ resolvePublic }}
      identityKey={identityKey}
      renderProfile={(target) => <p>profilo {target.context_id}</p>}
    />
  );

  it('tells a missing profile from a backend that does not answer, and tries again', async () => {
    // isMissingProfile lists 404 but not 503, hence a different heading for each failure before
    // the third reply succeeds.
    const resolve = vi
      .fn<() => Promise<unknown>>()
      .mockRejectedValueOnce(createBackendError(404, 'BACKEND_404'))
      .mockRejectedValueOnce(createBackendError(503))
      .mockResolvedValueOnce(answer);
    render(open(resolve));
    await screen.findByRole('heading', { name: 'Profilo non disponibile' });
    await userEvent.click(screen.getByRole('button', { name: 'Riprova profilo' }));
    await screen.findByRole('heading', { name: 'Profilo non caricato' });
    await userEvent.click(screen.getByRole('button', { name: 'Riprova profilo' }));
    await screen.findByText('profilo w1');
    expect(resolve).toHaveBeenCalledTimes(3);
  });

  it('drops an answer that was meant for another viewer', async () => {
    // Keeps the resolve functions in the order of the requests, so that the first request can be
    // answered after the second has been sent.
    const answers: ((reply: unknown) => void)[] = [];
    const resolve = () => new Promise((answered) => answers.push(answered));
    const view = render(open(resolve, '/@xyz', 'anonymous'));
    view.rerender(open(resolve, '/@xyz', 'giulia'));
    // This reply belongs to the anonymous viewer, who has been replaced by now: the loading text
    // must stay until the second request is answered.
    await act(async () => answers[0]!(answer));
    expect(screen.getByRole('status').textContent).toBe('Caricamento profilo…');
    await act(async () => answers[1]!({ ...answer, context_id: 'w2' }));
    expect(screen.queryByText('profilo w2')).not.toBeNull();
  });

  it('asks nobody for an address that names no profile', () => {
    const resolve = vi.fn();
    render(open(resolve, '/azienda/xyz'));
    expect(screen.getByRole('alert').textContent).toContain('Profilo non disponibile');
    // Asking again could not change what the address says, so no retry is offered.
    expect(screen.queryByRole('button')).toBeNull();
    expect(resolve).not.toHaveBeenCalled();
  });
});
