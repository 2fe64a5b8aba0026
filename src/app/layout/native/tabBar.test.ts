/*
 * Runs the tab bar controller against a fake plugin and checks what crosses between them. States
 * go in through `update` and come out as short strings in `sent`; choices go in through `choose`
 * and come out as calls of `onSelect` or `onIntent`. The controller talks to the plugin
 * asynchronously, so each test lets `settle` pass before it reads the outcome. Revision numbers
 * tie the two directions together: a state sent to the bar names the choice it answers.
 */
import { expect, it, vi } from 'vitest';
import {
  createNativeTabBarController,
  type HostState,
  type NativeSelectEvent,
  type NativeTabBarPlugin,
} from './tabBar.controller.ts';

const home: HostState = {
  selected: 'Home',
  compact: false,
  visible: true,
  enabled: true,
  avatar: '',
  dark: false,
  unread: false,
  canCreateEphemeral: true,
  canPublishWork: false,
  navigationKey: 'a',
  navigationType: 'POP',
  nativeSelection: null,
};

/** The shell's side: it records what it is told and can send choices. */
function shellBar({ supported = true, applied = true } = {}) {
  // Does nothing until `addListener` swaps in the controller's handler, so `choose` may be called
  // at any moment.
  let select = (_event: NativeSelectEvent) => {};
  const sent: string[] = [];
  const plugin: NativeTabBarPlugin = {
    async addListener(_name, handler) {
      select = handler;
      return { remove: vi.fn(async () => {}) };
    },
    open: vi.fn(async () => ({ supported, lease: 'L1' })),
    async update({ selected, compact, selectionRevision, lease }) {
      // One string per state, such as `L1 Home compact r0`: lease, tab, the compact flag only when
      // set, and the revision answered.
      sent.push(`${lease} ${selected}${compact ? ' compact' : ''} r${selectionRevision}`);
      return { applied };
    },
    close: vi.fn(async () => {}),
  };
  const onSelect = vi.fn((_tab: string, _selection: object) => true);
  const onReady = vi.fn();
  const onFailure = vi.fn();
  const onIntent = vi.fn();
  const controller = createNativeTabBarController({
    plugin,
    onSelect,
    onIntent,
    onReady,
    onFailure,
  });
  const choose = (tab: NativeSelectEvent['tab'], selectionRevision: number, kind?: string) =>
    select({ lease: 'L1', tab, selectionRevision, kind });
  // A timer runs only after the promise callbacks already queued, so chained awaits on the fake
  // plugin are done by then.
  const settle = () => new Promise((done) => setTimeout(done));
  return { plugin, sent, controller, choose, settle, onSelect, onReady, onFailure, onIntent };
}

it('sends only what changed, one state at a time and the newest last', async () => {
  const { controller, sent, settle, onReady } = shellBar();
  controller.update(home);
  await settle();
  controller.update({ ...home, navigationKey: 'b' });
  controller.update({ ...home, compact: true });
  // Built from `home` again, so compact is back to false. The change of `navigationKey` alone
  // sends nothing, which leaves three strings for four updates.
  controller.update({ ...home, selected: 'Lavoro' });
  await settle();
  expect(sent).toEqual(['L1 Home r0', 'L1 Home compact r0', 'L1 Lavoro r0']);
  expect(onReady).toHaveBeenCalled();
});

it.each([
  ['has no such bar', { supported: false }],
  ['refuses a state', { applied: false }],
])('gives up for good when the shell %s', async (_name, answers) => {
  const { controller, settle, onReady, onFailure, sent } = shellBar(answers);
  controller.update(home);
  await settle();
  controller.update({ ...home, selected: 'Profilo' });
  await settle();
  expect(onFailure).toHaveBeenCalledTimes(1);
  expect(onReady).not.toHaveBeenCalled();
  // One bound serves both rows: a refusal needs one state to be sent first, and the second update
  // must not add another.
  expect(sent.length).toBeLessThan(2);
});

it('takes each choice of a tab once, and a create action only for the latest choice', async () => {
  const { controller, choose, settle, onSelect, onIntent } = shellBar();
  // Chosen before any state was given; revision 1 must not show up among the selections below.
  choose('Lavoro', 1);
  controller.update(home);
  await settle();
  choose('Lavoro', 4);
  choose('Lavoro', 5);
  choose('Lavoro', 5);
  // From here the latest choice is 5. Home at 3 is older and dropped; CreaPost passes only with
  // exactly 5, not 4 or 6; 1.5 is no whole revision; the `intent` kind goes to `onIntent` instead
  // of `onSelect`.
  choose('Home', 3);
  choose('CreaPost', 4);
  choose('CreaPost', 5);
  choose('CreaPost', 6);
  choose('Messaggi', 1.5);
  choose('Profilo', 7, 'intent');
  expect(onSelect.mock.calls.map(([tab, selection]) => [tab, selection])).toEqual([
    ['Lavoro', { lease: 'L1', selectionRevision: 4 }],
    ['Lavoro', { lease: 'L1', selectionRevision: 5 }],
    ['CreaPost', { lease: 'L1', selectionRevision: 5 }],
  ]);
  expect(onIntent).toHaveBeenCalledTimes(1);
});

it('puts the bar back when a choice is refused, and answers the choice that navigated', async () => {
  const { controller, choose, settle, onSelect, sent } = shellBar();
  controller.update(home);
  await settle();
  // A false return means the page did not follow. The bar then gets Home again under revision 1,
  // the refused choice.
  onSelect.mockReturnValueOnce(false);
  choose('Messaggi', 1);
  await settle();
  expect(sent.at(-1)).toBe('L1 Home r1');

  choose('Lavoro', 2);
  choose('Profilo', 3);
  const arrived = {
    navigationType: 'PUSH',
    nativeSelection: { lease: 'L1', selectionRevision: 2 },
  };
  // Choice 3 is newer, but this navigation carries revision 2, so the bar is answered with r2.
  controller.update({ ...home, ...arrived, selected: 'Lavoro', navigationKey: 'b' });
  await settle();
  expect(sent.at(-1)).toBe('L1 Lavoro r2');
  // Revision 9 was never chosen, so the answer falls back to the latest real one, r3.
  const forged = { navigationType: 'PUSH', nativeSelection: { lease: 'L1', selectionRevision: 9 } };
  controller.update({ ...home, ...forged, selected: 'Profilo', navigationKey: 'c' });
  await settle();
  expect(sent.at(-1)).toBe('L1 Profilo r3');
});

it('closes a lease that arrives after it was disposed of', async () => {
  const { controller, plugin, settle } = shellBar();
  await Promise.resolve();
  controller.dispose();
  await settle();
  // Compared with the number of opens instead of a fixed one, so the check holds whether or not
  // opening had begun before the disposal.
  const opened = vi.mocked(plugin.open).mock.calls.length;
  expect(plugin.close).toHaveBeenCalledTimes(opened);
});
