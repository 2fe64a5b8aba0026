/*
 * Drives the native start and the keyboard layout through a fake shell, and reads the results off
 * the root element and the window events. The modules are imported inside the tests, once the
 * shell is in place. The tests of the start count on a runtime that has not started yet and on a
 * root element without attributes, since the runtime keeps its first promise.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openShell } from '#core/native/shell.fixtures.ts';
import type { WindowEvents } from '#core/page/windowEvents.ts';

const root = document.documentElement;
const property = (name: string) => root.style.getPropertyValue(`--quillorant-${name}`);

/**
 * The returned array is the one the listeners go on filling, so a test can read it later or empty
 * it halfway.
 */
function listen(...names: (keyof WindowEvents)[]) {
  const heard: [string, unknown][] = [];
  for (const name of names) {
    window.addEventListener(name, (event) => heard.push([name, (event as CustomEvent).detail]));
  }
  return heard;
}

async function start(platform: 'ios' | 'android', insets: object = {}) {
  const shell = openShell(platform, {
    App: {},
    Filesystem: { readdir: () => ({ files: [] }) },
    Keyboard: { setResizeMode: () => {}, setScroll: () => {} },
    VeskNativeLayout: { getInsets: () => insets },
  });
  const { startNativeRuntime } = await import('./nativeRuntime.ts');
  return { shell, started: await startNativeRuntime(), startNativeRuntime };
}

beforeEach(() => {
  // The keyboard's upper edge is measured from innerHeight, so a fixed value gives the cases below
  // exact results.
  innerHeight = 800;
});

it('does nothing in a browser', async () => {
  const { startNativeRuntime } = await import('./nativeRuntime.ts');
  expect(await startNativeRuntime()).toEqual({ native: false, platform: 'web' });
  expect(root.attributes).toHaveLength(0);
});

it('brings edges, keyboard and foreground of an iPhone into the page', async () => {
  const heard = listen('vesk:native-keyboard-change', 'vesk:native-app-state-change');
  // Only 47 is a size: -5 is not above zero, while 'abc' and the missing left edge become NaN. All
  // three count as 0.
  const { shell, startNativeRuntime } = await start('ios', { top: 47, right: -5, bottom: 'abc' });
  expect(['top', 'right', 'bottom', 'left'].map((edge) => property(`safe-area-${edge}`))).toEqual([
    '47px',
    '0px',
    '0px',
    '0px',
  ]);
  await startNativeRuntime();
  // The second start got the stored promise back, so the keyboard was not set up again.
  expect(shell.calls.filter((call) => call === 'Keyboard.setResizeMode')).toHaveLength(1);
  // The keyboard's second layout would otherwise run after the page is gone.
  vi.useFakeTimers();
  shell.send('Keyboard', 'keyboardWillShow', { keyboardHeight: 300 });
  expect([root.dataset.nativeKeyboardOpen, property('keyboard-height')]).toEqual(['true', '300px']);
  // Empties the array in place; a new array would hear nothing, as the listeners hold this one.
  heard.length = 0;
  shell.send('App', 'appStateChange', { isActive: false });
  // The order matters: the keyboard is put away before listeners learn that the app has left the
  // foreground.
  expect(heard).toEqual([
    ['vesk:native-keyboard-change', { isOpen: false, keyboardHeight: 0 }],
    ['vesk:native-app-state-change', { isActive: false }],
  ]);
});

it('only passes the foreground on from other phones', async () => {
  const heard = listen('vesk:native-app-state-change');
  const { shell, started } = await start('android');
  shell.send('App', 'appStateChange', { isActive: true });
  expect(started).toEqual({ native: true, platform: 'android' });
  expect(heard).toEqual([['vesk:native-app-state-change', { isActive: true }]]);
  // No style attribute appears, since edges and keyboard are handled on iOS alone.
  expect([...root.attributes].map(({ name }) => name)).toEqual(['data-native-platform']);
});

describe('an editor over which the keyboard opens', () => {
  const box = (top: number, bottom: number) => ({ top, bottom }) as DOMRect;

  /** A keyboard of 300 px: its upper edge lies at 500 of 800. */
  async function open(kind: string, bottom: number, field: [top: number, bottom: number]) {
    vi.useFakeTimers();
    document.body.insertAdjacentHTML('beforeend', `<div class="${kind}"><input></div>`);
    const editor = document.body.lastElementChild!;
    const input = document.querySelector('input')!;
    editor.getBoundingClientRect = () => box(0, bottom);
    input.getBoundingClientRect = () => box(...field);
    // The focus decides twice: openEditor starts from the active element, and showFocusedField
    // scrolls only for it.
    input.focus();
    const { setKeyboardState } = await import('./keyboardLayout.ts');
    setKeyboardState(true, 300);
    // Runs the first of the two layouts. The boxes here never move, so the second, at 180 ms,
    // would add the same scroll again and turn 22 into 44.
    vi.advanceTimersToNextFrame();
    const { scrollTop } = editor;
    return [
      property('editor-keyboard-overlap'),
      property('editor-keyboard-shift'),
      property('editor-scroll-reserve'),
      scrollTop,
    ];
  }

  it.each([
    ['covered by 120 px', 'worker-editor-dialog', 620, [100, 140], ['120px', '-116px', '176px', 0]],
    ['barely covered', 'worker-cv-studio', 503, [100, 140], ['3px', '0px', '59px', 0]],
    ['full screen', 'job-publication-shell', 620, [100, 140], ['300px', '-296px', '356px', 0]],
    ['field under the bar', 'worker-editor-dialog', 500, [400, 434], ['0px', '0px', '56px', 22]],
    ['field over the top', 'worker-editor-dialog', 500, [0, 40], ['0px', '0px', '56px', -28]],
    ['no editor', 'card', 620, [400, 434], ['0px', '0px', '0px', 0]],
  ] as const)('%s', async (_name, kind, bottom, field, expected) => {
    // Bottom 620 lies 120 below the edge at 500: overlap 120, shift 4 - 120 = -116, reserve 120 +
    // 56 = 176. For the field under the bar the limit is 500 - 76 = 424, so 434 scrolls by 10 + 12
    // = 22. At the top it is -(16 - 0 + 12) = -28.
    expect(await open(kind, bottom, [...field])).toEqual(expected);
  });

  it('over another that waits in a hidden page', async () => {
    // Comes first in the document, so a plain search for an editor would pick this one instead of
    // the one with the focus.
    document.body.innerHTML = '<div class="worker-agenda-dialog"></div>';
    const overlap = (await open('worker-editor-dialog', 620, [100, 140]))[0];
    expect(overlap).toBe('120px');
  });
});
