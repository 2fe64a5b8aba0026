import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { describe, expect, it, vi } from 'vitest';
import type { OAuthConsentService } from '#backend/oauthConsent.adapter.ts';
import { createBackendError } from '#core/data/errors.ts';
import { workerActiveContext } from '#core/identity/identity.ts';
import { isConsentCallback, type OAuthConsentRequest, parseAuthorizationId } from './consent.ts';
import { OAuthConsentPage } from './OAuthConsentPage.tsx';

const authorizationId = 'a'.repeat(20);
const search = `?authorization_id=${authorizationId}`;
const request: OAuthConsentRequest = {
  authorizationId,
  requestFingerprint: 'f'.repeat(64),
  client: { id: 'c1', name: 'Agenda Facile' },
  scopes: ['openid', 'email'],
  redirectUri: 'https://agenda.test/back',
};

// An id may have 20 to 160 characters; 19 and 161 are refused. It must also be the sole parameter,
// given once, so a repeated id or an extra `next` gives null.
it.each([
  [search, authorizationId],
  [`?authorization_id=${'a'.repeat(160)}`, 'a'.repeat(160)],
  [`?authorization_id=${'a'.repeat(19)}`, null],
  [`?authorization_id=${'a'.repeat(161)}`, null],
  [`${search}&authorization_id=${authorizationId}`, null],
  [`${search}&next=1`, null],
  ['', null],
])('reads the id of a request from %s', (query, id) => {
  expect(parseAuthorizationId(query)).toBe(id);
});

// Scheme, host and path must be those of the request. An approval needs a `code`, a denial needs
// `access_denied`, and a repeated or unexpected parameter or a bare "#" spoils the address.
it.each([
  ['https://agenda.test/back?code=1&state=2', 'approve', true],
  ['https://agenda.test/back?error=access_denied', 'deny', true],
  ['https://agenda.test/back?state=2', 'approve', false],
  ['https://agenda.test/back?error=server_error', 'deny', false],
  ['https://agenda.test/back?code=1&state=2&state=3', 'approve', false],
  ['https://agenda.test/back?code=1&token=2', 'approve', false],
  ['https://agenda.test/back?code=1#', 'approve', false],
  ['https://agenda.test/other?code=1', 'approve', false],
  ['https://evil.test/back?code=1', 'approve', false],
  ['http://agenda.test/back?code=1', 'approve', false],
] as const)('returns to %s after "%s": %s', (address, decision, may) => {
  expect(isConsentCallback(address, request, decision)).toBe(may);
});

describe('the page', () => {
  // Takes only the answer to a decision, as the other calls succeed in every test. It returns the
  // spies together with `press`, which waits until the button has appeared.
  function open(decide: OAuthConsentService['decide']) {
    const service = {
      getRequest: vi.fn(async () => ({ ok: true, request })),
      decide: vi.fn(decide),
      listGrants: async () => ({ ok: true, grants: [{ client: request.client }] }),
      revokeGrant: async () => ({ ok: true, revokedClientId: 'c1' }),
    };
    const navigate = vi.fn();
    const runtime = {
      accountId: 'giulia',
      authGeneration: 1,
      scope: workerActiveContext('giulia', { id: 'w1' }, 'owner'),
      search,
      service,
      // Session and page stay current throughout, so a pause can come only from the mark that a
      // test sets on the body.
      isCurrent: () => true,
      isInteractive: () => true,
      navigate,
    };
    render(<OAuthConsentPage runtime={runtime} />);
    const press = async (name: string) =>
      userEvent.click(await screen.findByRole('button', { name }));
    return { ...service, navigate, press };
  }
  const redirectUrl = 'https://agenda.test/back?code=1';
  const accepted = { ok: true, authorizationId, decision: 'approve', redirectUrl };

  it('sends the same decision again until its answer is known', async () => {
    // An error without a status leaves the outcome open, and the second call succeeds.
    const decide = vi.fn().mockRejectedValueOnce(createBackendError()).mockResolvedValue(accepted);
    const page = open(decide);
    await page.press('Consenti questi accessi');
    // While the first choice is undecided, the opposite one must not be possible.
    expect(await screen.findByRole('button', { name: 'Non consentire' })).toBeDisabled();
    await page.press('Verifica la stessa scelta');
    // Compares the whole command, including the fingerprint, and not just the choice.
    expect(page.decide.mock.calls[1]![0]).toEqual(page.decide.mock.calls[0]![0]);
    await vi.waitFor(() => expect(page.navigate).toHaveBeenCalledWith(redirectUrl));
  });

  it('ends when the request is no longer valid, and goes nowhere', async () => {
    // Status 410 counts as a final refusal, so the request vanishes from the page and no retry is
    // needed.
    const page = open(async () => Promise.reject(createBackendError(410)));
    await page.press('Non consentire');
    await screen.findByText(/La richiesta non può essere completata/);
    expect(screen.queryByText('Agenda Facile')).toBeNull();
    expect(page.navigate).not.toHaveBeenCalled();
  });

  it('does not trust an answer that came while nobody looked', async () => {
    // Takes over the resolve function of the pending decision, so the answer can be given during
    // the pause.
    let answer = (_reply: unknown) => {};
    const page = open(() => new Promise((resolve) => (answer = resolve)));
    await page.press('Consenti questi accessi');
    document.body.setAttribute('data-native-session-paused', '');
    await screen.findByText(/L’accesso è in pausa/);
    // A perfectly good acceptance, but it arrives in a visit that has ended, so the controller
    // drops it.
    answer(accepted);
    document.body.removeAttribute('data-native-session-paused');
    // The choice was kept through the pause, so the person is offered to send it again and is not
    // sent on.
    await screen.findByRole('button', { name: 'Verifica la stessa scelta' });
    expect(page.navigate).not.toHaveBeenCalled();
  });

  it('shows who was let in earlier, and shuts them out', async () => {
    const page = open(async () => accepted);
    await screen.findByText('Agenda Facile');
    await page.press('Mostra gli accessi già concessi');
    await page.press('Revoca accesso');
    // The only grant was revoked, and the empty list has its own sentence, unlike a list that was
    // not asked for yet.
    await screen.findByText('Nessun accesso concesso a queste applicazioni.');
    expect(page.decide).not.toHaveBeenCalled();
  });
});
