import { shellPlugin } from './shellPlugin.ts';

interface Place {
  path: string;
  directory: 'CACHE' | 'DATA' | 'LIBRARY';
}

export interface NativeFiles {
  readdir(of: Place): Promise<{ files: { name: string; type: 'file' | 'directory' }[] }>;
  writeFile(file: Place & { data: string; encoding: 'utf8' }): Promise<{ uri: string }>;
  deleteFile(of: Place): Promise<void>;
}

export const files = shellPlugin<NativeFiles>('Filesystem', {
  readdir: true,
  writeFile: true,
  deleteFile: true,
});
