/*
 * Keeps one folder of JSON text files through the native file plugin, addressed by plain file
 * name. Reads go through readFile, which on iOS uses the record reader bounded by maxBytes and
 * elsewhere the plugin's own text read. A missing file becomes undefined in orMissing, so list,
 * read and remove treat absence as an ordinary answer, while other file errors reach the caller.
 */
import { fetchableAddress, files, isMissingFile } from '#core/native/files.ts';
import { nativePlatform } from '#core/native/platform.ts';
import { createNativeRecordReader } from './cache/nativeRecordReader.ts';

interface NativeFolder {
  /** The files whose names begin so; none while the folder does not exist. */
  list(prefix: string): Promise<{ name: string; size: number }[]>;
  /** Undefined when the file is gone or damaged; an error when it cannot be read just now. */
  read(name: string): Promise<unknown>;
  write(name: string, text: string): Promise<void>;
  remove(name: string): Promise<void>;
}

const directory = 'DATA';
const encoding = 'utf8';

async function orMissing<T>(work: Promise<T>): Promise<T | undefined> {
  try {
    return await work;
  } catch (error) {
    // Rethrowing the rest keeps a passing failure from looking like a deleted file.
    if (!isMissingFile(error)) throw error;
  }
}

/** A folder of JSON files in the application's private data. */
export function openNativeFolder(folder: string, maxBytes: number): NativeFolder {
  const placeOf = (name: string) => ({ path: `${folder}/${name}`, directory }) as const;
  const readBytes =
    nativePlatform() === 'ios'
      ? createNativeRecordReader({
          folder,
          maxBytes,
          localURL: location.href,
          convertFileSrc: fetchableAddress,
        })
      : null;
  const readFile = async (name: string) =>
    readBytes ? readBytes(name) : (await files.readFile({ ...placeOf(name), encoding })).data;

  return Object.freeze<NativeFolder>({
    async list(prefix) {
      const found = await orMissing(files.readdir({ path: folder, directory }));
      return found?.files.filter(({ name }) => name.startsWith(prefix)) ?? [];
    },
    async read(name) {
      const content = await orMissing(readFile(name));
      if (content === undefined) return undefined;
      try {
        // Content that is not a string is decoded here; with fatal set, malformed UTF-8 throws and
        // ends as undefined, instead of being parsed with replacement characters in it.
        const strict = new TextDecoder('utf-8', { fatal: true });
        return JSON.parse(typeof content === 'string' ? content : strict.decode(content));
      } catch {
        return undefined;
      }
    },
    async write(name, text) {
      await files.writeFile({ ...placeOf(name), data: text, encoding, recursive: true });
    },
    async remove(name) {
      await orMissing(files.deleteFile(placeOf(name)));
    },
  });
}
