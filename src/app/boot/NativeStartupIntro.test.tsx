/*
 * Tests when the startup cover shows and when it goes, with fake timers and the page's own marks
 * as plain HTML. The shell, the motion preference and visibility are stubbed, as the component
 * reads them from the browser.
 */
import { act, render } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import { NativeStartupIntro } from './NativeStartupIntro.tsx';

const overlay = () => document.querySelector<HTMLElement>('[data-native-startup-intro]');
/**
 * The marks of a home screen whose content is painted; the cover waits for them.
 */
const ready =
  '<div data-retained-application-route="home"><b data-persistent-page-ready="true">1</b></div>';

function Page({ content }: { content: string }) {
  // oxlint-disable-next-line react/no-danger -- the screens' own marks are what is tested
  return <div dangerouslySetInnerHTML={{ __html: content }} />;
}

beforeEach(() => {
  vi.useFakeTimers();
  // This bridge is what makes the platform count as an iPhone.
  vi.stubGlobal('webkit', { messageHandlers: { bridge: {} } });
  // The test DOM has no layout to judge visibility by, so every element counts as visible. The
  // function returned below is run by Vitest after each test.
  Element.prototype.checkVisibility = () => true;
  return () => {
    Reflect.deleteProperty(Element.prototype, 'checkVisibility');
  };
});

function reduceMotion(matches: boolean) {
  vi.stubGlobal('matchMedia', () => Object.assign(new EventTarget(), { matches }));
}

it('covers the first page of an iPhone until it is painted', async () => {
  reduceMotion(true);
  const page = (content: string) => (
    <NativeStartupIntro pathname="/Home">
      <Page content={content} />
    </NativeStartupIntro>
  );
  history.replaceState(null, '', '/Home');
  const { rerender, container } = render(page('<p>…</p>'));
  expect(overlay()!.getAttribute('aria-label')).toBe('Avvio di Quillorant');
  expect(container.querySelector('[inert]')).not.toBeNull();
  // Waiting alone doesn't lift the cover while the page shows no mark.
  await act(() => vi.advanceTimersByTimeAsync(5000));
  expect(overlay()).not.toBeNull();

  rerender(page(ready));
  await act(() => vi.advanceTimersByTimeAsync(100));
  // The first step lets the marks be noticed; with reduced motion the cover then leaves by a timer
  // of zero, which this second step runs.
  await act(() => vi.advanceTimersByTimeAsync(1));
  expect(overlay()).toBeNull();
  expect(container.querySelector('[inert]')).toBeNull();
});

it.each([
  ['a final screen', '<main data-application-startup-terminal>No</main>'],
  ['the offer to try a slow start again', '<main><p data-start-late>Riprova</p></main>'],
])('ends at once on %s, even while nothing can be drawn', (_name, content) => {
  reduceMotion(false);
  render(
    <NativeStartupIntro pathname="/">
      <Page content={content} />
    </NativeStartupIntro>,
  );
  expect(overlay()!.dataset.fading).toBe('true');
  // As long as the fade of the component.
  act(() => void vi.advanceTimersByTime(200));
  expect(overlay()).toBeNull();
});

it.each([
  ['another page', '/Messaggi', 'webkit'],
  ['another phone', '/Home', 'androidBridge'],
])('does not cover %s', (_name, pathname, shell) => {
  // Takes away the iPhone bridge of beforeEach, so that only the shell of the row is there.
  vi.unstubAllGlobals();
  vi.stubGlobal(shell, { messageHandlers: { bridge: {} } });
  render(<NativeStartupIntro pathname={pathname}>1</NativeStartupIntro>);
  expect(overlay()).toBeNull();
});
