/** Survives a reload, and goes with the tab. */
const nameKey = 'quillorant-page';
const lockOf = (page: string) => `${nameKey} ${page}`;

/** Runs `work` while nobody else holds the page; browsers without locks show one page only. */
async function whileHeld(page: string, work: () => Promise<unknown>): Promise<boolean> {
  if (!navigator.locks) {
    await work();
    return true;
  }
  return navigator.locks.request(lockOf(page), { ifAvailable: true }, async (lock) => {
    if (lock) await work();
    return lock !== null;
  });
}

/** What is held by nobody was left behind, by a tab that was closed or an application that was ended. */
export const whilePageIsGone = whileHeld;

function hold(page: string): Promise<boolean> {
  const isHeld = Promise.withResolvers<boolean>();
  const untilPageEnds = () => {
    isHeld.resolve(true);
    return navigator.locks ? new Promise(() => {}) : Promise.resolve();
  };
  whileHeld(page, untilPageEnds).then(isHeld.resolve, () => isHeld.resolve(false));
  return isHeld.promise;
}

let own: string | null = null;

/** A blocked storage only costs the order of two tabs. */
function nameBefore(): string | null {
  try {
    return sessionStorage.getItem(nameKey);
  } catch {
    return null;
  }
}

/** While there is something to find under the name. */
export function rememberPage(page: string | null): void {
  try {
    if (page) sessionStorage.setItem(nameKey, page);
    else sessionStorage.removeItem(nameKey);
  } catch {}
}

/**
 * The name under which this page keeps its texts: after a reload the same as before, else that of a page
 * which was left behind. A duplicated tab brings the name of one that still lives, and gets its own.
 */
export async function holdPage(leftBehind: readonly string[]): Promise<string> {
  const before = nameBefore();
  for (const page of before ? [before, ...leftBehind] : leftBehind) {
    if (!own && (await hold(page))) own = page;
  }
  if (!own) void hold((own = crypto.randomUUID()));
  return own;
}
