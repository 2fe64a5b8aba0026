import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { describe, expect, it, vi } from 'vitest';
import { productName, productSlogan } from '../src/core/release/product.ts';
import { buildRecord, connectEarly, writePolicy } from './build-page.ts';

const root = join(import.meta.dirname, '..');
const read = (name: string) => readFileSync(join(root, name), 'utf8');
const page = read('index.html');

it('names the product alike in page, manifest and application', () => {
  const manifest = JSON.parse(read('public/manifest.json')) as Record<string, string>;
  expect(page).toContain(`<title>${productName} · ${productSlogan}</title>`);
  expect([manifest.name, manifest.description]).toEqual([productName, productSlogan]);
});

it('lets a hosted page call its project alone, and run its own inline scripts alone', () => {
  vi.stubEnv('SUPABASE_URL', 'https://project.example');
  const { transformIndexHtml } = writePolicy() as unknown as {
    transformIndexHtml: { handler(page: string): string };
  };
  const policy = /Policy" content="([^"]+)"/.exec(transformIndexHtml.handler(page))![1]!;
  vi.unstubAllEnvs();
  expect(policy).toContain("connect-src 'self' https://project.example wss://project.example;");
  expect(policy).toMatch(/script-src 'self' 'sha256-[^' ]+';/);
});

it('opens the line to the hosted project ahead of the code', () => {
  vi.stubEnv('SUPABASE_URL', 'https://project.example/path');
  const { transformIndexHtml: change } = connectEarly() as unknown as {
    transformIndexHtml(page: string): string;
  };
  const link = '<link rel="preconnect" crossorigin href="https://project.example" />';
  expect(change(page).split(link)).toHaveLength(2);
  vi.unstubAllEnvs();
});

it.each([
  ['/native-auth?access_token=a.b&is_new_user=true', 'access_token=a.b&is_new_user=true'],
  ['/native-auth/?access_token=a.b&is_new_user=', 'access_token=a.b&is_new_user='],
  ['/native-auth?access_token=a.b&other=1', 'access_token=a.b'],
  ['/native-auth?access_token=', null],
  ['/native-auth', null],
  ['/Home?access_token=a.b', null],
])('hands a sign-in over to the app: %s', (address, handed) => {
  const [, script] = /<script>([^]*?)<\/script>/.exec(page)!;
  const replace = vi.fn();
  const replaceState = vi.fn();
  const { pathname, search } = new URL(address, 'https://quillorant.test');
  runInNewContext(script!, {
    URLSearchParams,
    document: { querySelector: () => ({}) },
    setTimeout: () => {},
    location: { pathname, search, replace },
    history: { replaceState },
    addEventListener: (_name: string, listener: () => void) => listener(),
  });
  expect(replace.mock.calls).toEqual(handed ? [[`quillorant://auth?${handed}`]] : []);
  expect(replaceState.mock.calls).toEqual(handed ? [[null, '', '/']] : []);
});

it('fetches anew what was kept in the place of a file of the start, before it starts again', async () => {
  const [, script] = /<script>([^]*?)<\/script>/.exec(page)!;
  const retry: { onclick?: () => void } = {};
  const kept: Record<string, Response | undefined> = {
    '/assets/whole.js': new Response('', { headers: { 'content-type': 'text/javascript' } }),
    '/assets/page.js': new Response('', { headers: { 'content-type': 'text/html' } }),
    '/assets/missing.css': new Response('', { status: 404 }),
    '/assets/unknown.js': undefined,
  };
  const late = '/assets/still-on-its-way.js';
  const renewed: string[] = [];
  const reload = vi.fn();
  runInNewContext(script!, {
    URLSearchParams,
    AbortSignal: { timeout: () => AbortSignal.timeout(1) },
    document: {
      querySelector: () => retry,
      querySelectorAll: () => [late, ...Object.keys(kept)].map((src) => ({ src })),
    },
    fetch: async (file: string, { cache, signal }: RequestInit) => {
      if (file === late) await new Promise((_, end) => signal?.addEventListener('abort', end));
      if (cache === 'reload') renewed.push(file);
      else if (!kept[file]) throw new TypeError('not kept');
      return kept[file];
    },
    setTimeout: () => {},
    location: { pathname: '/', search: '', reload },
  });
  retry.onclick!();
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce());
  expect(renewed).toEqual(['/assets/page.js', '/assets/missing.css']);
});

it.each([
  ['dark', false, true],
  ['light', true, false],
  ['system', true, true],
  [null, false, false],
  [undefined, true, true],
])(
  'chooses the theme before the first paint: stored %s, dark device %s',
  (stored, device, dark) => {
    const toggle = vi.fn();
    runInNewContext(read('public/theme.js'), {
      document: { documentElement: { classList: { toggle } } },
      matchMedia: () => ({ matches: device }),
      // Without a value the storage itself is closed.
      localStorage: stored === undefined ? undefined : { getItem: () => stored },
    });
    expect(toggle).toHaveBeenCalledExactlyOnceWith('dark', dark);
  },
);

describe('the push worker', () => {
  const origin = 'https://quillorant.test';
  type Listener = (event: object) => void;

  function start(visibility: 'visible' | 'hidden' | 'none') {
    const listeners = new Map<string, Listener>();
    const messages: Record<string, unknown>[] = [];
    const window = {
      url: `${origin}/Home`,
      visibilityState: visibility,
      focus: vi.fn(async () => {}),
      postMessage: (message: Record<string, unknown>) => messages.push(message),
    };
    const self = {
      location: { origin },
      addEventListener: (name: string, listener: Listener) => listeners.set(name, listener),
      clients: {
        matchAll: async () => (visibility === 'none' ? [] : [window]),
        openWindow: vi.fn(async (_address: string) => {}),
      },
      registration: { showNotification: vi.fn(async (_title: string, _options: object) => {}) },
    };
    runInNewContext(read('public/push-sw.js'), { self, URL });
    const send = async (name: string, event: object) => {
      let work: Promise<unknown> | undefined;
      listeners.get(name)!({ ...event, waitUntil: (given: typeof work) => (work = given) });
      await work;
    };
    return {
      messages,
      window,
      shown: self.registration.showNotification.mock.calls,
      opened: self.clients.openWindow.mock.calls,
      push: (data: unknown) => {
        const text = typeof data === 'string' ? data : JSON.stringify(data);
        return send('push', { data: data === undefined ? null : { text: () => text } });
      },
      click: (data: object) =>
        send('notificationclick', { notification: { data, close: () => {} } }),
    };
  }

  it('leaves a message to a page that is seen, and hides its text from the system', async () => {
    const message = { tag: 'chat-new_message-7', title: 'Marco', body: 'Segreto', entity_id: 'c1' };
    const seen = start('visible');
    await seen.push(message);
    expect(seen.shown).toEqual([]);
    expect(seen.messages).toEqual([
      expect.objectContaining({
        type: 'VeskPushNotificationReceived',
        notification_type: 'new_message',
        body: 'Segreto',
        message: 'Segreto',
        conversation_id: 'c1',
        read_at: null,
      }),
    ]);
    const hidden = start('hidden');
    await hidden.push(message);
    expect(hidden.shown).toEqual([
      [
        'Nuovo messaggio',
        expect.objectContaining({ body: 'Hai 1 nuovo messaggio', tag: message.tag }),
      ],
    ]);
  });

  it.each([
    [
      'a notice',
      { title: 'Offerta', message: 'Nuova', notification_id: 'n1' },
      'Offerta',
      'Nuova',
      'vesk-n1',
    ],
    ['plain text', 'Ciao', 'Vesk', 'Ciao', 'vesk-notification'],
    ['JSON that is no record', 'null', 'Vesk', 'null', 'vesk-notification'],
    ['nothing', undefined, 'Vesk', 'Hai una nuova notifica.', 'vesk-notification'],
  ])('shows %s even while a page is seen', async (_name, data, title, body, tag) => {
    const { push, shown } = start('visible');
    await push(data);
    expect(shown).toEqual([
      [
        title,
        expect.objectContaining({
          body,
          tag,
          renotify: true,
          lang: 'it-IT',
          icon: '/icon-192.png',
        }),
      ],
    ]);
  });

  it.each([
    ['/Lavoro?id=1#x', '/Lavoro?id=1#x'],
    ['//elsewhere.test/Lavoro', '/Lavoro'],
    ['//elsewhere.test//other.test/Lavoro', '/other.test/Lavoro'],
    ['//', '/Notifiche'],
    ['https://elsewhere.test/Lavoro', '/Notifiche'],
    [undefined, '/Notifiche'],
  ])('opens %s inside the application', async (link, path) => {
    const { click, messages, window } = start('hidden');
    await click({ link, notification_id: 'n1' });
    expect(window.focus).toHaveBeenCalledOnce();
    expect(messages).toMatchObject([
      { type: 'VeskPushNotificationOpen', link: path, notification_id: 'n1', context_id: null },
    ]);
  });

  it('opens a window that knows for whom the notification was', async () => {
    const { click, opened } = start('none');
    await click({ link: '/Lavoro?pushContextId=old#x', context_type: 'company', context_id: 'c1' });
    await click({ link: '/Lavoro', context_type: 'company', context_id: null });
    expect(opened).toEqual([['/Lavoro?pushContextId=c1&pushContextType=company#x'], ['/Lavoro']]);
  });
});

it('records every shipped file of a build with its digest', () => {
  const folder = mkdtempSync(join(tmpdir(), 'record-'));
  try {
    writeFileSync(join(folder, 'a.txt'), 'abc');
    writeFileSync(join(folder, 'quillorant-native-build.json'), '{}');
    const record = buildRecord(folder);
    expect(record.files).toEqual({
      'a.txt': 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
    });
    expect(record.source_commit).toMatch(/^[0-9a-f]{40}$/);
    expect(record.source_snapshot_sha256).toMatch(/^[0-9a-f]{64}$/);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
