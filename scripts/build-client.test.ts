import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { isWhole, markWhole } from './build-client.ts';

it('takes a build for whole only while all that it finished with is there', () => {
  const scratch = mkdtempSync(join(tmpdir(), 'build-'));
  const write = (name: string, text: string) => writeFileSync(join(scratch, name), text);
  try {
    write('index.html', '<link rel="stylesheet" href="/page.css">');
    write('page.css', 'body { margin: 0 }');
    expect(isWhole(scratch)).toBe(false);
    markWhole(scratch);
    expect(isWhole(scratch)).toBe(true);
    write('page.css', 'body {');
    expect(isWhole(scratch)).toBe(false);
    rmSync(join(scratch, 'page.css'));
    expect(isWhole(scratch)).toBe(false);
  } finally {
    rmSync(scratch, { recursive: true });
    rmSync(`${scratch}.sha256`);
  }
});
