import { parseArgs } from 'node:util';
import { measureLoad } from '../bench/load/clients.ts';
import { likePost, scrollFeed } from '../bench/feed.ts';
import { measurePages } from '../bench/pages.ts';
import { median, settle, start, waitUntilKept } from '../bench/measure.ts';
import { type Bench, openBench } from '../bench/openBench.ts';

const { values } = parseArgs({
  options: {
    rounds: { type: 'string', default: '5' },
    load: { type: 'boolean' },
    pages: { type: 'boolean' },
    seconds: { type: 'string', default: '20' },
  },
});
const rounds = Number(values.rounds);
/** Scrolling past all posts takes long. */
const scrolls = 2;

/** One phone's life: a first visit, a like, two more visits, a long scroll. */
async function measure({ lab, state }: Bench, path: string, isScrolled: boolean) {
  const phone = await lab.openPhone(state);
  const { page } = phone;
  const first = await start(page, path);
  await settle(page);
  // A quiet page still fetches what it did not need at first.
  await page.waitForTimeout(2500);
  if (path === '/Home') await waitUntilKept(page);
  const { shift } = await page.evaluate(() => notes);
  const like = await likePost(phone);
  const second = await start(page, path);
  await settle(page);
  // Only now does the browser have the scripts compiled, as on every following day.
  const third = await start(page, path);
  if (isScrolled) await settle(page);
  const scroll = isScrolled ? await scrollFeed(phone) : null;
  await phone.close();
  return { first, shift, like, second, third, scroll };
}

type Measured = Awaited<ReturnType<typeof measure>>;

interface Row {
  name: string;
  /** Undefined where this visit did not measure it. */
  read(visit: Measured): number | undefined;
  show(value: number): string;
  /** The most that the application may have; `ratio`: of what the floor has. */
  goal?: { value: number } | { ratio: number };
}

const whole = (value: number) => value.toFixed(0);
const ms = (value: number) => `${whole(value)} ms`;
const percent = (value: number) => `${(value * 100).toFixed(1)} %`;
const kB = (value: number) => `${whole(value / 1000)} kB`;
const MB = (value: number) => `${(value / 1e6).toFixed(1)} MB`;

const rows: Row[] = [
  {
    name: 'a post can be pressed, first visit',
    read: ({ first }) => first.liveAt,
    show: ms,
    goal: { ratio: 1.3 },
  },
  {
    name: 'a post can be pressed, second visit',
    read: ({ second }) => second.liveAt,
    show: ms,
    goal: { ratio: 1 },
  },
  {
    name: 'a post can be pressed, later visits',
    read: ({ third }) => third.liveAt,
    show: ms,
    goal: { ratio: 1 },
  },
  {
    name: 'script until then, compressed',
    read: ({ first }) => first.script,
    show: kB,
    goal: { value: 250_000 },
  },
  {
    name: 'blocked until then',
    read: ({ first }) => first.blocked,
    show: ms,
    goal: { ratio: 1.5 },
  },
  { name: 'a post is seen, second visit', read: ({ second }) => second.shownAt, show: ms },
  {
    name: 'layout shift, first visit',
    read: ({ shift }) => shift,
    show: (value) => value.toFixed(3),
    goal: { value: 0 },
  },
  {
    name: 'layout shift, second visit and scroll',
    read: ({ scroll }) => scroll?.shift,
    show: (value) => value.toFixed(3),
    goal: { value: 0 },
  },
  { name: 'scroll frames over 16.7 ms', read: ({ scroll }) => scroll?.late, show: percent },
  {
    name: 'scroll frames over 50 ms',
    read: ({ scroll }) => scroll?.frozen,
    show: percent,
    goal: { value: 0.03 },
  },
  {
    name: 'looks that find no card with author and text',
    read: ({ scroll }) => scroll?.empty,
    show: percent,
    goal: { value: 0.1 },
  },
  {
    name: 'looks that find a card without its buttons',
    read: ({ scroll }) => scroll?.still,
    show: percent,
  },
  {
    name: 'heap after the scroll',
    read: ({ scroll }) => scroll?.heap,
    show: MB,
    goal: { value: 12_000_000 },
  },
  {
    name: 'DOM elements after the scroll',
    read: ({ scroll }) => scroll?.elements,
    show: whole,
    goal: { value: 2500 },
  },
  {
    name: 'tap to pressed heart',
    read: ({ like }) => like.time,
    show: ms,
    goal: { ratio: 1.2 },
  },
  { name: 'requests per like', read: ({ like }) => like.requests, show: whole, goal: { value: 1 } },
];

function print(visits: { application: Measured[]; floor: Measured[] }): void {
  const lines = rows.map(({ name, read, show, goal }) => {
    const [mine, floor] = [visits.application, visits.floor].map((measured) =>
      median(measured.map(read).filter((value) => value !== undefined)),
    ) as [number, number];
    const limit = goal && ('value' in goal ? goal.value : goal.ratio * floor);
    return [
      name,
      show(mine),
      show(floor),
      floor > 0 ? `${(mine / floor).toFixed(2)} ×` : '',
      goal ? ('value' in goal ? show(goal.value) : `${goal.ratio.toFixed(1)} ×`) : '',
      limit === undefined ? '' : mine <= limit ? '✓' : '✗',
    ];
  });
  const table = [['over 200 posts', 'Quillorant', 'floor', 'ratio', 'goal', ''], ...lines];
  const widths = table[0]!.map((_, column) =>
    Math.max(...table.map((line) => line[column]!.length)),
  );
  for (const line of table) {
    const cells = line.map((cell, i) => (i ? cell.padStart(widths[i]!) : cell.padEnd(widths[i]!)));
    console.log(cells.join('  ').trimEnd());
  }
}

async function measureFeed(): Promise<void> {
  const bench = await openBench();
  const visits = { application: [] as Measured[], floor: [] as Measured[] };
  for (let round = 0; round < rounds; round += 1) {
    // Taking turns, both suffer alike from whatever else the machine does.
    visits.application.push(await measure(bench, '/Home', round < scrolls));
    visits.floor.push(await measure(bench, '/floor', round < scrolls));
  }
  await bench.lab.close();
  print(visits);
}

if (values.load) await measureLoad(Number(values.seconds));
else if (values.pages) await measurePages(rounds);
else await measureFeed();
