interface Place {
  directory?: string;
  path: string;
}

const pathOf = ({ directory, path }: Place) =>
  directory ? `/${directory}/${path}`.replace(/\/$/, '') : path.replace('file://', '');

/** The shell's file plugin over a map from `/DIRECTORY/path` to bytes. */
export function fileSystemOver(files: Map<string, Buffer>) {
  function read(place: Place): Buffer {
    const bytes = files.get(pathOf(place));
    if (bytes) return bytes;
    throw Object.assign(new Error('The file does not exist.'), { code: 'OS-PLUG-FILE-0008' });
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
    readdir(place: Place) {
      const folder = `${pathOf(place)}/`;
      const entries = new Map<string, object>();
      for (const [path, { length: size }] of files) {
        if (!path.startsWith(folder)) continue;
        const [name, below] = path.slice(folder.length).split('/');
        entries.set(name!, { name, size, type: below ? 'directory' : 'file' });
      }
      return { files: [...entries.values()] };
    },
  };
}
