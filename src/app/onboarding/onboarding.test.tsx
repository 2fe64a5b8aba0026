/*
 * Checks the helpers and the city field of the onboarding from saved draft to created space.
 * Drafts go through localStorage, the first space is created against a stubbed context service,
 * the alias hook runs on fake timers, and the city field is rendered over a stubbed position and
 * geocoder. Because the stubs hold the answers, a test decides when one arrives, and can show what
 * happens when it is lost, refused or late.
 */
import { act, render, renderHook, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { CityField } from './CityField.tsx';
import { searchCities } from './italianCities.ts';
import { formatReversePlace } from './locateCity.ts';
import { createOnboardingCompletion } from './onboardingCompletion.ts';
import { newProfileDraft, readOnboardingDraft } from './onboardingDraft.ts';
import { useAliasCheck } from './useAliasCheck.ts';

// Vitest lifts this mock above the imports. It has to be in place before locateCity.ts loads,
// since canLocateCity is computed once at that moment from this very field.
vi.mock('#core/release/buildEnvironment.ts', () => ({
  buildEnvironment: { REVERSE_GEOCODING_URL: 'https://places.test' },
}));

/**
 * The spaces around the name are deliberate: the command sent for this profile must carry 'Anna',
 * which shows that the name is trimmed on the way out.
 */
const profile = {
  type: 'worker',
  professional_mode: 'freelance',
  name: ' Anna ',
  alias: 'anna',
  city: 'Lecce',
  imageUrl: null,
  avatarPreview: null,
} as const;
/**
 * A draft that passes as it stands. The cases below spoil one part at a time, so a failure points
 * at the rule that was broken.
 */
const draft = {
  step: 'preview',
  selectedIdentity: 'freelance',
  profileDraft: profile,
  selectedFinalIntent: null,
};

describe('the saved steps', () => {
  // A single bad part discards the whole draft. The second case fails on the list of steps, the
  // third because steps after 'identity' need a profile to show, and the fourth because the nested
  // profile is checked too.
  it.each<[string, unknown, string]>([
    ['whole', draft, 'preview'],
    ['of an unknown step', { ...draft, step: 'photo' }, 'identity'],
    ['without the profile that they show', { ...draft, profileDraft: null }, 'identity'],
    ['with a number for a name', { ...draft, profileDraft: { ...profile, name: 1 } }, 'identity'],
    ['that are no record', 'null', 'identity'],
  ])('%s lead to a step that can be shown', (_name, saved, step) => {
    // The value is stringified once more here, so the last case stores a quoted "null". It parses
    // to the text 'null' and not to null, and is refused because it is no record.
    localStorage.setItem('key', JSON.stringify(saved));
    expect(readOnboardingDraft('key').step).toBe(step);
  });

  it('begin with what the account tells, but never with its address', () => {
    const user = { id: 'me', email: 'anna.bassi@example.com' };
    // The account has no full_name, so the name stays empty and the alias comes from the part of
    // the e-mail before the @.
    expect(newProfileDraft('worker', user)).toMatchObject({ name: '', alias: 'anna.bassi' });
  });
});

describe('creating the first space', () => {
  // The worker argument is what bootstrap reports afterwards. Null stands for an account that
  // still has no space, so a failed creation stays a failure.
  async function create(answer: () => Promise<unknown>, worker: object | null = null) {
    const createInitialProfile = vi.fn(answer);
    const bootstrap = async () => ({ worker_profile: worker, companies: [] });
    const contextService = { createInitialProfile, bootstrap };
    const onDone = vi.fn();
    const completion = createOnboardingCompletion({ accountId: 'me', contextService, onDone });
    // Both calls start in the same tick. The first publishes busy before it waits for anything, so
    // the second finds it set and returns at once.
    await Promise.all([completion.complete(profile, null), completion.complete(profile, null)]);
    return { createInitialProfile, onDone, error: completion.getSnapshot().error };
  }
  const created = { ok: true, context_type: 'worker', context_id: 'w1' };

  it('sends one command for two presses', async () => {
    const { createInitialProfile, onDone } = await create(async () => ({ data: created }));
    expect(createInitialProfile).toHaveBeenCalledOnce();
    // The intent was null in both calls and is sent as 'home'.
    expect(createInitialProfile.mock.lastCall).toMatchObject([
      { type: 'worker', professional_mode: 'freelance', name: 'Anna', initialIntent: 'home' },
    ]);
    expect(onDone).toHaveBeenCalledOnce();
  });

  it('goes on when the answer was lost but the space is there', async () => {
    const lost = async () => Promise.reject(new TypeError('offline'));
    // The command rejects, but bootstrap then reports the worker w1, so completion treats the
    // space as made and leaves the error empty.
    expect(await create(lost, { id: 'w1' })).toMatchObject({ error: '' });
    const failed = await create(lost);
    expect(failed.error).toBe('Non è stato possibile completare il profilo. Riprova.');
    expect(failed.onDone).not.toHaveBeenCalled();
  });

  // The first two replies carry a reason that has its own sentence. The third says ok but names a
  // company where a worker was asked for, so it is refused as a reply and ends in the general
  // sentence.
  it.each([
    [{ ok: false, reason: 'alias_taken' }, 'Alias già in uso. Torna indietro'],
    [{ ok: false, reason: 'existing_identity' }, 'Il profilo richiede una verifica'],
    [{ ...created, context_type: 'company' }, 'Non è stato possibile'],
  ])('explains %j', async (data, sentence) => {
    expect((await create(async () => ({ data }))).error).toContain(sentence);
  });
});

describe('the alias', () => {
  // The asynchronous advance lets promises settle between timers, and act applies the state
  // updates that follow, so the result can be read right after.
  const settle = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

  it('is asked about once the person pauses, and only the newest answer counts', async () => {
    vi.useFakeTimers();
    const check = vi.fn(async (alias: string) => ({
      alias,
      available: alias !== 'giulia',
      valid: true,
    }));
    const { result, rerender } = renderHook(({ alias }) => useAliasCheck(alias, check), {
      initialProps: { alias: 'giulia' },
    });
    // 300 ms is short of the 450 ms pause. The question about 'giulia' is dropped by the next
    // render, which is why the only recorded call below is 'anna'.
    await settle(300);
    rerender({ alias: 'an' });
    expect(result.current.error).toBe('Minimo 3 caratteri');
    rerender({ alias: 'anna' });
    await settle(450);
    expect(check.mock.calls).toEqual([['anna']]);
    expect(result.current).toMatchObject({ isFree: true, error: null });
    rerender({ alias: 'giulia' });
    // No time has passed since the new alias came in. The answer for 'anna' must stop counting in
    // that same render, or a taken alias would look free for 450 ms.
    expect(result.current.isFree).toBe(false);
    await settle(450);
    expect(result.current).toMatchObject({ kind: 'taken', error: 'Alias già in uso' });
  });

  it('can be asked about again after a failure', async () => {
    vi.useFakeTimers();
    const check = vi.fn(async (alias: string) => ({ alias, available: true, valid: true }));
    // Only the first call rejects; the second falls back to the function above and finds the alias
    // free.
    check.mockRejectedValueOnce(new TypeError('offline'));
    const { result } = renderHook(() => useAliasCheck('anna', check));
    await settle(450);
    expect(result.current).toMatchObject({ kind: 'system', isFree: false });
    // The alias is unchanged, so it is the raised attempt count that makes this a new question and
    // starts the pause again.
    act(() => result.current.retry());
    await settle(450);
    expect(result.current.isFree).toBe(true);
  });
});

/**
 * The field is controlled, so a parent has to hold its value for typing to show.
 */
function CityForm() {
  const [city, setCity] = useState('');
  return <CityField value={city} onValueChange={setCity} />;
}

describe('the city', () => {
  it('is suggested by the beginning of its name first', () => {
    // The blanks are trimmed and case is ignored. Two names begin with 'mil' and come first; the
    // other six match only inside 'Emilia', in the region.
    expect(searchCities(' Mil ')).toEqual([
      'Milano, Lombardia',
      'Milazzo, Sicilia',
      'Bologna, Emilia-Romagna',
      'Parma, Emilia-Romagna',
      'Modena, Emilia-Romagna',
      'Reggio Emilia, Emilia-Romagna',
      'Ravenna, Emilia-Romagna',
      'Rimini, Emilia-Romagna',
    ]);
    expect(searchCities('m')).toEqual([]);
  });

  // A town wins over a county because placeNames is searched in order. A region alone gives an
  // empty text, as does a reply without an address.
  it.each([
    [{ address: { town: 'Bra', state: 'Piemonte', county: 'Cuneo' } }, 'Bra, Piemonte'],
    [{ address: { county: 'Cuneo' } }, 'Cuneo'],
    [{ address: { state: 'Piemonte' } }, ''],
    [{ error: 'Unable to geocode' }, ''],
  ])('is read from a position: %j', (reply, city) => {
    expect(formatReversePlace(reply)).toBe(city);
  });

  // A text may stay as it was typed, while 'roma' is replaced by the full entry with its region.
  it.each([
    ['Ala', 'Ala'],
    ['roma', 'Roma, Lazio'],
  ])('typed as "%s" is %s after Enter', async (typed, city) => {
    render(<CityForm />);
    const field = screen.getByRole('searchbox');
    await userEvent.type(field, `${typed}{Enter}`);
    expect(field).toHaveValue(city);
  });

  it('stays as typed when the position comes later', async () => {
    // The stub only stores the callback, so the test chooses the moment at which the position
    // arrives.
    let arrive: PositionCallback = () => {};
    const geolocation = { getCurrentPosition: (done: PositionCallback) => (arrive = done) };
    // The copy inherits from the real navigator, so its other properties can still be reached and
    // only geolocation is replaced.
    vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { geolocation }));
    const answer = async () => Response.json({ address: { city: 'Torino' } });
    vi.stubGlobal('fetch', vi.fn(answer));
    render(<CityForm />);
    const locate = () => userEvent.click(screen.getByLabelText('Usa posizione attuale'));
    const field = screen.getByRole('searchbox');
    const position = { coords: { latitude: 45, longitude: 7 } } as GeolocationPosition;
    await locate();
    await act(async () => arrive(position));
    expect(field).toHaveValue('Torino');
    await locate();
    // The second request is still open when the person types. Its position would give 'Torino'
    // again, and must not wipe out the '!'.
    await userEvent.type(field, '!');
    await act(async () => arrive(position));
    expect(field).toHaveValue('Torino!');
  });
});
