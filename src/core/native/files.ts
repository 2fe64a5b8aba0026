/*
 * Reads, writes and deletes files through the shell's Filesystem plugin, and tells a missing file
 * from other failures by its error code. In a browser the operations of `files` reject, because
 * shellPlugin refuses them there. A uri that a write returns still has to go through
 * `fetchableAddress` before the page itself can load it.
 */
import { errorCode } from '#core/data/errors.ts';
import { shellPlugin } from './shellPlugin.ts';

interface Place {
  path: string;
  directory: 'CACHE' | 'DATA' | 'DOCUMENTS' | 'LIBRARY';
}

interface FileFacts {
  type: 'file' | 'directory';
  size: number;
}

export interface NativeFiles {
  readdir(of: Place): Promise<{ files: (FileFacts & { name: string })[] }>;
  readFile(of: Place & { encoding: 'utf8' }): Promise<{ data: string }>;
  /** Without `encoding` the data are Base64. With `recursive`, missing folders are made. */
  writeFile(
    file: Place & { data: string; encoding?: 'utf8'; recursive?: boolean },
  ): Promise<{ uri: string }>;
  mkdir(folder: Place & { recursive: boolean }): Promise<void>;
  deleteFile(of: Place): Promise<void>;
  stat(of: Place): Promise<FileFacts>;
  getUri(of: Place): Promise<{ uri: string }>;
}

/**
 * The list must name every operation of the interface: shellPlugin builds its methods from these
 * keys, since types are gone at run time.
 */
export const files = shellPlugin<NativeFiles>('Filesystem', {
  readdir: true,
  readFile: true,
  writeFile: true,
  mkdir: true,
  deleteFile: true,
  stat: true,
  getUri: true,
});

export const isMissingFile = (error: unknown) => errorCode(error) === 'OS-PLUG-FILE-0008';

/** The address at which the shell's web view can fetch a file. */
export async function fetchableAddress(uri: string): Promise<string> {
  const { Capacitor } = await import('@capacitor/core');
  return Capacitor.convertFileSrc(uri);
}
