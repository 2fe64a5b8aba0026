/*
 * Checks that an export leaves no file of its own in the shell's cache, and that a browser
 * downloads it instead. `inShell` fakes the file and share plugins over one Map that stands for
 * the cache; tests steer it through `state` and the share callback, then look at what is left.
 * openShell resets the modules, so partialExport.ts is imported after it and begins with no sweep
 * remembered.
 */
import { expect, it, vi } from 'vitest';
import { openShell } from './shell.fixtures.ts';

const old = 'quillorant-export-parziale-0b6f1f0e-5f5c-4c1e-9a55-6d2f0a7a1c11.json';

async function inShell(share: () => void = () => {}) {
  // Only the first name is a leftover to sweep. The second fails the case-sensitive pattern and
  // the third its ending, so these two must survive each export.
  const cache = new Map([
    [old, '{}'],
    [old.toUpperCase(), '{}'],
    [old.replace('json', 'txt'), 'note'],
  ]);
  const state = { canDelete: true, shared: '' };
  const shell = openShell('ios', {
    Filesystem: {
      readdir: () => ({ files: [...cache.keys()].map((name) => ({ name, type: 'file' })) }),
      writeFile({ path, data }: { path: string; data: string }) {
        cache.set(path, data);
        return { uri: path };
      },
      // A throw here reaches the caller as a rejection, because the doubled bridge wraps each
      // operation in an async function.
      deleteFile({ path }: { path: string }) {
        if (!state.canDelete) throw new Error('locked');
        cache.delete(path);
      },
    },
    Share: {
      share({ files: [file] }: { files: string[] }) {
        // Read during the share, since the file is deleted as soon as the share has ended.
        state.shared = cache.get(file!)!;
        share();
      },
    },
  });
  const { exportPartialData } = await import('./partialExport.ts');
  const exports = () => [...cache.keys()].filter((name) => /^quill.*\.json$/.test(name));
  return { exportPartialData, cache, exports, state, calls: shell.calls };
}

it('shares a file that is gone afterwards, with the leftovers of earlier times', async () => {
  const { exportPartialData, cache, exports, state } = await inShell();
  await exportPartialData({ name: 'Giulia' });
  expect(state.shared).toBe('{\n  "name": "Giulia"\n}');
  expect(exports()).toEqual([]);
  expect(cache.size).toBe(2);
});

it('reports a file that could not be removed, and removes it the next time', async () => {
  const { exportPartialData, exports, state } = await inShell(() => {
    state.canDelete = false;
  });
  await expect(exportPartialData({})).rejects.toThrow('privacy_cache_cleanup_failed');
  expect(exports()).toHaveLength(1);
  state.canDelete = true;
  await exportPartialData({}).catch(() => {});
  // The callback locks deletion again during the second share, so the file left is the second
  // export's own. The first one went in a new sweep, which ran only because the failed deletion
  // had cleared `swept`; otherwise two would remain.
  expect(exports()).toHaveLength(1);
});

it('reports the share’s own failure first', async () => {
  const { exportPartialData, exports } = await inShell(() => {
    throw new Error('dismissed');
  });
  await expect(exportPartialData({})).rejects.toThrow('dismissed');
  // The share's error is kept while the file is deleted and thrown only afterwards.
  expect(exports()).toEqual([]);
});

it('downloads in a browser, unless the screen has gone meanwhile', async () => {
  vi.useFakeTimers();
  const made = vi.fn(() => 'blob:1');
  const revoked = vi.fn();
  Object.assign(URL, { createObjectURL: made, revokeObjectURL: revoked });
  const clicked = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  const { exportPartialData } = await import('./partialExport.ts');
  // The first answer lets the export begin; the second, asked just before the click, stops the
  // download.
  const answers = [true, false];
  await exportPartialData({}, () => answers.shift()!);
  expect(clicked).not.toHaveBeenCalled();
  await exportPartialData({});
  expect(clicked).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(1000);
  // Both exports made an address, also the one without a click, and each address is given back
  // after 1000 milliseconds.
  expect(revoked).toHaveBeenCalledTimes(2);
});
