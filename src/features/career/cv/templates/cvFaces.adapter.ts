// oxlint-disable import/default
import regularUrl from '@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf?url';
import boldUrl from '@expo-google-fonts/arimo/700Bold/Arimo_700Bold.ttf?url';
import type { WideFaces } from './pen.adapter.ts';

async function loadFace(url: string): Promise<string> {
  const response = await fetch(url);
  if (!response.ok) throw new Error('CV_FONT_UNAVAILABLE');
  const bytes = new Uint8Array(await response.arrayBuffer());
  return Array.from(bytes, (byte) => String.fromCharCode(byte)).join('');
}

/** Faces with the widths of the built-in ones, and the letters that those lack. */
export async function loadWideFaces(): Promise<WideFaces> {
  const [normal, bold] = await Promise.all([loadFace(regularUrl), loadFace(boldUrl)]);
  return { normal, bold };
}
