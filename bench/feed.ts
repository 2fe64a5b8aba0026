import { type Look, type Phone, settle } from './measure.ts';

const frame = 1000 / 60;
/** Two hundred posts; those of the demo, which come after them, are not of the measurement. */
const pages = 10;
/** A quick thumb; pixels in a second. */
const speed = 8000;

/** Milliseconds from one look at the passing posts to the next. */
const lookMs = 100;

/** From the top to the last of all posts, reading more where the list ends. */
export async function scrollFeed({ page, devtools }: Phone) {
  await page.evaluate((lookMs) => {
    let isMoving = false;
    let lookedAt = 0;
    document.addEventListener('scroll', () => (isMoving = true), { capture: true, passive: true });
    const look = () => {
      // Between two posts is a gap, but no gap is as wide as this.
      const cards = [0, 50].map((down) =>
        document
          .elementFromPoint(innerWidth / 2, innerHeight / 2 + down)
          ?.closest('article, .ql-post-card'),
      );
      const card = cards.find(Boolean);
      const isWritten = (part: Element) => part.checkVisibility() && part.textContent.trim() !== '';
      const texts = card && [...card.querySelectorAll('h2, h3, b, p, [class*=text]')];
      notes.looks.push({
        isEmpty: (texts?.filter(isWritten).length ?? 0) < 2,
        isStill: Boolean(card?.matches('.ql-post-far')),
      });
    };
    const count = (last: number) => (now: number) => {
      if (isMoving) {
        notes.frames.push(now - last);
        if (now - lookedAt >= lookMs) {
          lookedAt = now;
          look();
        }
      }
      isMoving = false;
      requestAnimationFrame(count(now));
    };
    requestAnimationFrame((now) => requestAnimationFrame(count(now)));
  }, lookMs);
  for (let read = 1; ; ) {
    const yDistance = -(await page.evaluate(pixelsBelow));
    if (yDistance < -1) {
      const finger = { x: 195, y: 500, yDistance, speed, gestureSourceType: 'mouse' } as const;
      await devtools.send('Input.synthesizeScrollGesture', finger);
      continue;
    }
    if (read === pages) break;
    // A search by role would keep the page busy for longer than what is measured.
    const more = await page.evaluate(() => {
      const last = [...document.querySelectorAll('main button')].at(-1)!;
      return last.textContent.startsWith('Carica') && last.getBoundingClientRect().y;
    });
    if (!more) break;
    await page.touchscreen.tap(195, more + 20);
    // Twenty posts are several screens; the button alone moves by less.
    const hasArrived = () => {
      const list = document.querySelector('#quillorant-content')!;
      return list.scrollHeight - list.clientHeight - list.scrollTop > 1000;
    };
    // A tap that only stopped the page's last movement is made again.
    const patience = { polling: 100, timeout: 2000 };
    read += await page.waitForFunction(hasArrived, undefined, patience).then(
      () => 1,
      () => 0,
    );
  }
  const { frames, looks, shift } = await page.evaluate(() => notes);
  const shareOf = (found: (look: Look) => boolean) => looks.filter(found).length / looks.length;
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  const share = (limit: number) => frames.filter((time) => time > limit).length / frames.length;
  return {
    // Frames come at full steps of the display: one step and a half is a frame that was left out.
    late: share(frame * 1.5),
    frozen: share(50 + frame / 2),
    empty: shareOf(({ isEmpty }) => isEmpty),
    still: shareOf(({ isStill }) => isStill),
    shift,
    heap: usedSize,
    elements: await page.locator('*').count(),
  };
}

function pixelsBelow(): number {
  const list = document.querySelector('#quillorant-content') ?? document.documentElement;
  return Math.floor(list.scrollHeight - list.clientHeight - list.scrollTop);
}

/**
 * Scrolls to the first post and taps its heart; gives the time until that is drawn pressed, and how
 * many requests the tap caused.
 */
export async function likePost({ page }: Phone) {
  const findHeart = () => document.querySelector('main article button[aria-label$=" like"]')!;
  const heart = await page.evaluateHandle(findHeart);
  await heart.evaluate((button) => button.scrollIntoView({ block: 'center' }));
  // What comes with the scroll is not the like's. It begins once the page stands still.
  await page.waitForTimeout(1000);
  await settle(page);
  const sent: string[] = [];
  page.on('request', (request) => {
    // A like may read posts again. What else the page fetches meanwhile is not the like's.
    if (/\/rpc\/\w*post/.test(request.url())) sent.push(request.url());
  });
  const box = await heart.evaluate((heart) => {
    const before = heart.ariaLabel;
    notes.shownAt = null;
    let tappedAt = 0;
    const note = ({ timeStamp }: Event) => (tappedAt = timeStamp);
    window.addEventListener('click', note, { capture: true, once: true });
    const change = new MutationObserver(() => {
      if (heart.ariaLabel === before) return;
      change.disconnect();
      notes.whenDrawn(() => (notes.shownAt = performance.now() - tappedAt));
    });
    change.observe(heart, { attributes: true });
    const { x, y, width, height } = heart.getBoundingClientRect();
    return { x: x + width / 2, y: y + height / 2 };
  });
  await page.touchscreen.tap(box.x, box.y);
  await page.waitForFunction(() => notes.shownAt !== null);
  await page.waitForTimeout(1000);
  return { time: await page.evaluate(() => notes.shownAt!), requests: sent.length };
}
