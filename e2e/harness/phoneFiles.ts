import { filePart } from '#local/core/range.ts';

interface Place {
  directory?: string;
  path: string;
}

const pathOf = ({ directory, path }: Place) =>
  directory ? `/${directory}/${path}`.replace(/\/$/, '') : path.replace('file://', '');

/** The shell's file plugin over a map from `/DIRECTORY/path` to bytes. */
export function fileSystemOver(files: Map<string, Buffer>) {
  const missing = () =>
    Object.assign(new Error('The file does not exist.'), { code: 'OS-PLUG-FILE-0008' });
  function read(place: Place): Buffer {
    const bytes = files.get(pathOf(place));
    if (bytes) return bytes;
    throw missing();
  }
  const getUri = (place: Place) => ({ uri: `file://${pathOf(place)}` });

  return {
    getUri,
    stat: (place: Place) => ({ type: 'file', size: read(place).length, ...getUri(place) }),
    readFile: (file: Place & { encoding?: 'utf8' }) => ({
      data: read(file).toString(file.encoding ?? 'base64'),
    }),
    writeFile(file: Place & { data: string; encoding?: 'utf8' }) {
      files.set(pathOf(file), Buffer.from(file.data, file.encoding ?? 'base64'));
      return getUri(file);
    },
    deleteFile(place: Place) {
      read(place);
      files.delete(pathOf(place));
    },
    mkdir() {},
    readdir(place: Place) {
      const folder = `${pathOf(place)}/`;
      const entries = new Map<string, object>();
      for (const [path, { length: size }] of files) {
        if (!path.startsWith(folder)) continue;
        const [name, below] = path.slice(folder.length).split('/');
        entries.set(name!, { name, size, type: below ? 'directory' : 'file' });
      }
      if (entries.size === 0 && place.path) throw missing();
      return { files: [...entries.values()] };
    },
  };
}

/**
 * What the shell's own address answers for a file: the whole of it, or exactly the range that was asked
 * for, with its place and length. The client refuses anything else where it reads its encrypted files.
 */
export async function fileReply(bytes: Buffer | undefined, range: string | undefined) {
  if (!bytes) return { status: 404 };
  const asked = new Request('http://localhost', { headers: range ? { range } : {} });
  const reply = filePart(asked, new Blob([new Uint8Array(bytes)]), new Headers());
  return {
    status: reply.status,
    headers: Object.fromEntries(reply.headers),
    body: Buffer.from(await reply.arrayBuffer()),
  };
}
