import { codeError } from '#core/data/errors.ts';
import { files } from '#core/native/files.ts';
import { buildEnvironment } from '#core/release/buildEnvironment.ts';
import type { Bytes } from '../crypto.ts';

const fileRoot = '/_capacitor_file_';
const fileName = /^[0-9a-f]{64}(?:\.[0-9a-z-]{1,64}){2,3}$/;
const directory = 'DATA';

const unavailable = () => codeError('LOCAL_CIPHERTEXT_TRANSPORT_UNAVAILABLE');

interface ReaderOptions {
  folder: string;
  maxBytes: number;
  /** The address of the page. */
  localURL: string;
  /** The shell's way from a file's address to the one that its web view can fetch. */
  convertFileSrc: (uri: string) => string | Promise<string>;
}

/** Where the page stands, when that is the shell's own address and nothing but it. */
function localOriginOf(localURL: string): string {
  const { protocol, host, username, password } = new URL(localURL);
  const origin = `${protocol}//${host}`;
  if (username || password || origin !== buildEnvironment.NATIVE_LOCAL_ORIGIN) throw unavailable();
  return origin;
}

/** The folder's path, when the device names it plainly: no other host, no way up or aside. */
async function folderPath(folder: string): Promise<string> {
  const { uri } = await files.getUri({ path: folder, directory });
  const { href, pathname } = new URL(uri);
  const path = pathname.replace(/\/$/, '');
  const isPlain =
    !/%2f|%5c|%00|\\/i.test(uri) &&
    !decodeURIComponent(uri)
      .split('/')
      .some((step) => step === '.' || step === '..') &&
    href.replace(/\/$/, '') === `file://${path}` &&
    path.endsWith(`/${folder}`);
  if (!isPlain) throw unavailable();
  return path;
}

/**
 * Reads files of one folder through the web view's own file address: on iOS the bridge would copy
 * an image several times. Whatever does not match exactly is refused, so that no other file and
 * no other server can answer.
 */
export function createNativeRecordReader({
  folder,
  maxBytes,
  localURL,
  convertFileSrc,
}: ReaderOptions) {
  const localOrigin = localOriginOf(localURL);
  let opening: Promise<string> | null = null;
  const open = () => {
    opening ??= folderPath(folder).catch((error: unknown) => {
      opening = null;
      throw error;
    });
    return opening;
  };

  return async (name: string): Promise<Bytes> => {
    if (!fileName.test(name)) throw unavailable();
    const path = `${await open()}/${name}`;
    const address = new URL(await convertFileSrc(`file://${path}`)).href;
    if (address !== `${localOrigin}${fileRoot}${path}`) throw unavailable();
    const { type, size } = await files.stat({ path: `${folder}/${name}`, directory });
    if (type !== 'file' || !(size >= 1 && size <= maxBytes)) throw unavailable();

    const range = `0-${size - 1}`;
    const response = await fetch(address, {
      credentials: 'omit',
      cache: 'no-store',
      redirect: 'error',
      headers: { Range: `bytes=${range}` },
    });
    const isWhole =
      response.status === 206 &&
      !response.redirected &&
      response.headers.get('content-range') === `bytes ${range}/${size}` &&
      response.headers.get('content-length') === String(size);
    if (isWhole && response.body) return readExactly(response.body, size);
    await response.body?.cancel().catch(() => {});
    throw unavailable();
  };
}

async function readExactly(body: ReadableStream<Uint8Array>, size: number): Promise<Bytes> {
  const reader = body.getReader();
  const bytes = new Uint8Array(size);
  let received = 0;
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done) break;
      if (received + value.length > size) throw unavailable();
      bytes.set(value, received);
      received += value.length;
    }
    if (received !== size) throw unavailable();
    return bytes;
  } catch (error) {
    await reader.cancel().catch(() => {});
    throw error;
  }
}
