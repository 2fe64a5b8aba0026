/*
 * Renders the parts of a card one at a time and checks what a person meets: words, roles, focus
 * and the callbacks that follow. Where layout, sight or time decides, the test puts its own in
 * place: stubbed heights and observer, a fake screen, a fake clock. Several tests redraw one tree
 * with other properties, so their later steps build on the state that the earlier ones left.
 */
import { act, fireEvent, render, screen } from '@testing-library/react';
import { MemoryRouter } from 'react-router';
import { expect, it, onTestFinished, vi } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { idOf, sampleActivity, samplePost } from '../adapter/replies.fixtures.ts';
import { AudiencePicker } from './AudiencePicker.tsx';
import { commandsFor, postDateLabel } from './card.records.ts';
import { press } from './card.fixtures.tsx';
import { InteractionDock } from './InteractionDock.tsx';
import { PostLinkLine } from './pieces.tsx';
import { PostActivityRow } from './PostActivityRow.tsx';
import { PostMediaGallery } from './PostMediaGallery.tsx';
import { PostTextPreview } from './PostText.tsx';

/**
 * The expected hour follows the zone of the machine: 13:05 UTC in March is 14:05 in Rome, which
 * gives "14" there.
 */
const hour = String(new Date('2026-03-05T13:05:00Z').getHours()).padStart(2, '0');

// The second row names no zone and has to give the same label as the first, so it must be read as
// UTC and not as local time. A text that is no date, and null, give an empty label.
it.each([
  ['2026-03-05T13:05:00Z', `5 mar · ${hour}:05`],
  ['2026-03-05 13:05:00', `5 mar · ${hour}:05`],
  ['2025-03-05T13:05:00Z', `5 mar 2025 · ${hour}:05`],
  ['ieri', ''],
  [null, ''],
])('dates a post of %s', (created_date, label) => {
  // Months count from zero, so this is 31 December 2026, the last day on which a post of March
  // 2026 goes without its year. Only `Date` is faked; timers run as usual.
  vi.useFakeTimers({ now: new Date(2026, 11, 31), toFake: ['Date'] });
  // Registered before the expectation, so the real clock comes back even when that fails.
  onTestFinished(() => void vi.useRealTimers());
  expect(postDateLabel({ ...samplePost, created_date })).toBe(label);
});

it('lets nobody manage a post that the backend has not confirmed', () => {
  const scope = { accountId: 'a', contextType: 'worker', contextId: 'w' } as const;
  const offers = { edit: true, delete: true, hide: true, report: true };
  const post = { ...samplePost, can_edit: true, _optimistic: true };
  expect(Object.values(commandsFor(post, scope, offers))).not.toContain(true);
  // The counterpart: with nothing but the flag changed, editing is allowed, so the refusal above
  // was due to the flag.
  expect(commandsFor({ ...post, _optimistic: false }, scope, offers).edit).toBe(true);
});

it('cuts a text that is too long, and leads to the rest or unfolds it', async () => {
  const heights = { text: 80 };
  // Read from `heights` at each call, so the text can grow later on. The text is as high as its
  // box at first, 80 to 80, and nothing is cut; at 100 it no longer fits.
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(() => heights.text);
  vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(80);
  let grow = () => {};
  const observe = { observe: () => {}, disconnect: () => {} };
  // Keeps the callback, so the test itself can tell of a change in size. It is a plain function
  // because `new` cannot construct an arrow function, and the object it returns takes the place of
  // the instance.
  vi.stubGlobal('ResizeObserver', function ResizeObserver(tell: () => void) {
    grow = tell;
    return observe;
  });
  const onOpen = vi.fn();
  const { rerender } = render(<PostTextPreview onOpen={onOpen}>Testo</PostTextPreview>);
  // The button is in the page from the start but `hidden`, and queries by role pass over hidden
  // elements.
  expect(screen.queryByRole('button')).toBeNull();
  // Its font arrived.
  heights.text = 100;
  act(grow);
  await press('Leggi il post completo');
  expect(onOpen).toHaveBeenCalledOnce();
  // Without `onOpen` the same press unfolds the text in place, and the button is then no longer
  // rendered at all.
  rerender(<PostTextPreview>Testo</PostTextPreview>);
  await press('Leggi il post completo');
  expect(screen.queryByRole('button')).toBeNull();
});

it('leaves a mention that is opened in a new tab to the browser', () => {
  const onMentionOpen = vi.fn();
  const { content, mentions } = samplePost;
  render(
    <PostTextPreview mentions={mentions} onMentionOpen={onMentionOpen}>
      {content}
    </PostTextPreview>,
    { wrapper: MemoryRouter },
  );
  const link = screen.getByRole('link', { name: '@luca.bianchi' });
  // The browser of the tests cannot follow links.
  const stay = (event: Event) => event.preventDefault();
  // Listens once, so it covers the click with Ctrl and is gone before the plain click, whose
  // default the component has to prevent by itself.
  window.addEventListener('click', stay, { capture: true, once: true });
  fireEvent.click(link, { ctrlKey: true });
  expect(onMentionOpen).not.toHaveBeenCalled();
  // `fireEvent` returns false when a handler prevented the default: the link does not navigate,
  // and `onMentionOpen` takes over.
  expect(fireEvent.click(link)).toBe(false);
  expect(onMentionOpen).toHaveBeenCalledWith(`/ProfiloLavoratore?workerId=${idOf(3)}`);
});

// Each value is refused on another ground: a scheme that is not http or https, a user name in the
// address, a word that is no address, and no value.
it.each(['javascript:alert(1)', 'https://sara@banca.example/', 'esempio', null])(
  'shows no link for %s',
  (value) => {
    render(<PostLinkLine value={value} />);
    expect(screen.queryByRole('link')).toBeNull();
  },
);

const pictures = [1, 2, 3].map((n) => ({ id: idOf(n), url: `https://files.example/${n}` }));

it('pages through pictures by keyboard and opens the one in sight', async () => {
  const onOpen = vi.fn();
  render(<PostMediaGallery items={pictures} onOpen={onOpen} />);
  const gallery = screen.getByRole('group', { name: 'Galleria di 3 immagini' });
  fireEvent.keyDown(gallery, { key: 'End' });
  expect(screen.getByText('3/3')).toBeVisible();
  // The focus goes along with the page, or the next key would come from a picture that is out of
  // sight.
  expect(screen.getByRole('button', { name: 'Apri immagine 3 di 3 del post' })).toHaveFocus();
  fireEvent.keyDown(gallery, { key: 'ArrowLeft' });
  expect(screen.getByText('2/3')).toBeVisible();
  await press(/immagine 2/);
  // Labels count from one and `onOpen` from zero, so picture 2 arrives as 1.
  expect(onOpen).toHaveBeenCalledWith(1);
});

it('opens nothing when a mouse pulled the pictures', () => {
  const onOpen = vi.fn();
  HTMLElement.prototype.setPointerCapture = () => {};
  render(<PostMediaGallery items={pictures} onOpen={onOpen} />);
  const slide = screen.getByRole('button', { name: /immagine 1/ });
  const mouse = { pointerType: 'mouse', button: 0, buttons: 1, clientY: 10 };
  fireEvent.pointerDown(slide, { ...mouse, clientX: 100 });
  // Pulls 60 pixels to the left, from 100 to 40, at the same height.
  fireEvent.pointerMove(slide, { ...mouse, clientX: 40 });
  fireEvent.pointerUp(slide, { ...mouse, clientX: 40 });
  // Browsers can send a click after a pull as well. Its `detail` of 1 marks it as made by a
  // pointer, and this one must not open the viewer.
  fireEvent.click(slide, { detail: 1 });
  expect(onOpen).not.toHaveBeenCalled();
  // A button pressed by keyboard sends a click with `detail` 0, which has to open even right after
  // a pull.
  fireEvent.click(slide, { detail: 0 });
  expect(onOpen).toHaveBeenCalledWith(0);
});

it('keeps a picture that is there when its address changes, and tries a failed one again', () => {
  const [picture] = pictures;
  const { container, rerender } = render(<PostMediaGallery items={[picture!]} onOpen={vi.fn()} />);
  const image = () => container.querySelector('img')!;
  const renew = (url: string) =>
    rerender(<PostMediaGallery items={[{ ...picture!, url }]} onOpen={vi.fn()} />);
  fireEvent.error(image());
  expect(screen.getByText('Immagine non disponibile')).toBeVisible();
  // A new address after a failure counts as a new try, so the message gives way to the image.
  renew('https://files.example/new');
  expect(screen.queryByText('Immagine non disponibile')).toBeNull();
  fireEvent.load(image());
  // Once loaded, the picture keeps the address it has: the id is the same, and a change would only
  // load it again.
  renew('https://files.example/newer');
  expect(image().src).toBe('https://files.example/new');
});

it('keeps the place of pictures that are on their way or refused', () => {
  // There are no items yet, but two are expected, so the gallery has a place to keep.
  const props = { items: [], expectedCount: 2, onOpen: vi.fn() };
  const { container, rerender } = render(<PostMediaGallery {...props} status="loading" />);
  expect(screen.getByRole('img', { name: 'Preparazione delle immagini' })).toBeVisible();
  rerender(<PostMediaGallery {...props} status="error" />);
  expect(screen.getByText(/Riapri il post per verificarne/)).toBeVisible();
  expect(container.querySelector('[data-presentation-media-error=true]')).not.toBeNull();
});

it('opens the rest of the actions, and closes it by Escape and out of sight', async () => {
  const view = fakeScreen();
  const onCollapse = vi.fn();
  const slots = { like: 'like', comments: '', repost: '', options: '' };
  const { container } = render(
    <InteractionDock
      {...slots}
      save={<button type="button">Salva</button>}
      onCollapse={onCollapse}
    />,
  );
  const isOpen = () => container.querySelector('[data-expanded=true]') !== null;
  expect(screen.queryByText('Salva')).toBeNull();
  const toggle = screen.getByRole('button', { name: 'Altre azioni del post' });
  fireEvent.pointerDown(toggle, { clientX: 5, clientY: 5 });
  // The pointer went down at 5 and the click comes at 20: those 15 pixels make it a pull, and the
  // dock stays closed.
  fireEvent.click(toggle, { detail: 1, clientX: 20, clientY: 5 });
  expect(isOpen()).toBe(false);
  await press('Altre azioni del post');
  expect(isOpen()).toBe(true);
  // Sent from a button inside the dock, so it has to bubble up to be heard. The focus then returns
  // to the toggle instead of staying in the closed part.
  fireEvent.keyDown(screen.getByText('Salva'), { key: 'Escape' });
  expect(isOpen()).toBe(false);
  expect(toggle).toHaveFocus();
  await press('Altre azioni del post');
  act(() => view.hide(container.querySelector('.ql-post-dock')!));
  expect(isOpen()).toBe(false);
  // Once for Escape and once for going out of sight; neither the pull nor the two openings count.
  expect(onCollapse).toHaveBeenCalledTimes(2);
});

it('tells the audience, or lets it be chosen', async () => {
  const onChange = vi.fn();
  // This value is none of the known audiences, so there is nothing to press.
  const { rerender } = render(<AudiencePicker value="amici" />);
  expect(screen.queryByRole('button')).toBeNull();
  rerender(<AudiencePicker value="followers" />);
  await press('Pubblico del Post: Collegamenti');
  // Without `onChange` the dialog only explains the present audience and offers no other.
  expect(screen.queryByRole('button', { name: /Solo io/ })).toBeNull();
  await press('Chiudi');
  rerender(<AudiencePicker value="followers" onChange={onChange} />);
  await press('Pubblico del Post: Collegamenti');
  await press(/Solo io/);
  expect(onChange).toHaveBeenCalledWith('private');
  expect(screen.queryByRole('dialog')).toBeNull();
  // Its whole team reads what a company keeps to itself.
  rerender(<AudiencePicker author="company" value="private" />);
  // The value is `private` as before; the author alone turns "Solo io" into "Solo il team".
  await press('Pubblico del Post: Solo il team');
  expect(screen.getByText('Visibile soltanto al team dell’azienda.')).toBeVisible();
});

it('tells one after the other what happened, as long as somebody sees it', async () => {
  vi.useFakeTimers();
  const view = fakeScreen();
  // Differs from the sample in id, kind and text but keeps its actor, so both messages begin with
  // Edilnord.
  const like = { ...sampleActivity, id: `like:${idOf(21)}`, kind: 'like', text: null };
  const post = { ...samplePost, activity: { version: 1, items: [sampleActivity, like] } };
  const { container } = render(<PostActivityRow post={post} />);
  const row = container.firstElementChild!;
  expect(row).toHaveTextContent('Edilnord ha commentato: Ottimo!');
  // Nobody has seen the row yet, so seven seconds pass and the first message stays.
  await act(() => vi.advanceTimersByTimeAsync(7000));
  expect(row).toHaveTextContent('ha commentato');
  view.show(row);
  await act(() => vi.advanceTimersByTimeAsync(6500));
  expect(row).toHaveTextContent('Edilnord ha messo Mi piace');
  view.hide(row);
  // The same span that was enough for a change in sight brings none now: the row stops at the
  // message it showed when it was hidden.
  await act(() => vi.advanceTimersByTimeAsync(7000));
  expect(row).toHaveTextContent('Mi piace');
});
