/*
 * Checks when guardFinalCommands keeps the pointer off a command that cannot be undone, and when
 * it lets go. `appear` adds such a command late, `meet` sends a pointer event to it or elsewhere,
 * and `isHeld` reads the inline style that the guard sets. All of it runs on the fake clock,
 * against the guard's 600 milliseconds and 16 pixels.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { guardFinalCommands } from './finalCommands.ts';

let stop: () => void;
beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<main><button>Elimina</button><p></p></main>';
  stop = guardFinalCommands();
});
afterEach(() => {
  // Stops the guard while the timers are still fake, as the timeouts that it clears are fake too.
  stop();
  vi.useRealTimers();
  document.body.innerHTML = '';
});

/**
 * Events at the default x of 100 share one place. An x of 110 is still within reach; 150 and 300
 * are somewhere else.
 */
function meet(type: string, target: Element, clientX = 100, pointerType = 'touch') {
  const place = { clientX, clientY: 100 };
  const event = Object.assign(new MouseEvent(type, { bubbles: true, ...place }), { pointerType });
  // The stopped clock does not reach the one of events.
  target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: performance.now() }));
}

const elsewhere = () => document.querySelector('p')!;

/** As soon as the page has drawn it, the browser tells that the pointer is over it. */
async function appear(html = '<button data-final>Conferma</button>') {
  document.querySelector('main')!.insertAdjacentHTML('beforeend', html);
  // Gives the guard's observer time to note the insertion; after a long rest, that is the only
  // recent change that can cause a hold.
  await vi.advanceTimersByTimeAsync(20);
  return document.querySelector<HTMLElement>('[data-final]')!;
}

const isHeld = (command: HTMLElement) => command.style.pointerEvents === 'none';

it.each([
  ['a finger that taps again', () => meet('pointerdown', elsewhere())],
  ['a mouse at rest', () => meet('pointermove', elsewhere())],
])('holds what appears late under %s, until it can be seen', async (_, come) => {
  come();
  await vi.advanceTimersByTimeAsync(5000);
  const command = await appear();
  meet('pointerover', command);
  // Each tap in the same place starts the 600 milliseconds anew. Counted from the hold, the end
  // moves from 600 to 1000, 1400 and 1800, so the command is still held at 400, 800 and 1200 and
  // free at 1800.
  for (let taps = 0; taps < 3; taps += 1) {
    await vi.advanceTimersByTimeAsync(400);
    expect(isHeld(command)).toBe(true);
    meet('pointerdown', elsewhere());
  }
  await vi.advanceTimersByTimeAsync(600);
  expect(isHeld(command)).toBe(false);
  meet('pointerdown', command);
  expect(isHeld(command)).toBe(false);
});

it('holds a command that was known by another name', async () => {
  const command = await appear('<button data-final>Continua</button>');
  meet('pointerdown', command);
  // The observer watches only added and removed nodes, so it misses this. The hold comes from
  // comparing the text with what was read at the press, less than 600 milliseconds ago.
  command.firstChild!.nodeValue = 'Pubblica';
  meet('pointermove', command);
  expect(isHeld(command)).toBe(true);
});

it('holds what is under the finger while a mouse rests elsewhere', async () => {
  meet('pointerdown', elsewhere());
  const command = await appear();
  // Were the pointer type not compared, this would move the remembered place 200 pixels away and
  // the finger's command would go unheld. The same event after the hold would release it.
  meet('pointerover', document.body, 300, 'mouse');
  meet('pointerover', command);
  meet('pointerover', document.body, 300, 'mouse');
  expect(isHeld(command)).toBe(true);
});

it('lets go where the person went on purpose, and where nothing has changed', async () => {
  meet('pointerdown', elsewhere());
  const command = await appear();
  meet('pointerover', command, 150);
  expect(isHeld(command)).toBe(false);

  meet('pointerdown', elsewhere());
  await vi.advanceTimersByTimeAsync(1000);
  // Ten pixels away is the same place, but the last press and the last change are both at least
  // 1000 milliseconds old.
  meet('pointermove', command, 110);
  expect(isHeld(command)).toBe(false);
});

it.each(['wheel', 'keydown'])(
  'lets go after a %s, which moves the page on purpose',
  async (type) => {
    meet('pointerdown', elsewhere());
    const command = await appear();
    meet('pointerover', command);
    expect(isHeld(command)).toBe(true);
    // The guard forgets the place and releases what it holds, without waiting for the timeout.
    meet(type, elsewhere());
    expect(isHeld(command)).toBe(false);
  },
);
