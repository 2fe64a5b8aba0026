/**
 * Describes a shared image in Italian labels, taking the format from the extension in the address:
 * `/a/foto.png?x=1` gives `PNG`, and a path without extension or an unreadable address gives
 * `IMMAGINE`.
 */
export function imageFormatLabel(address: string): string {
  try {
    const segments = new URL(address, location.origin).pathname.split('/').filter(Boolean);
    const extension = /\.([^.]{1,8})$/.exec(decodeURIComponent(segments.at(-1) ?? ''));
    return extension?.[1]?.toUpperCase() ?? 'IMMAGINE';
  } catch {
    return 'IMMAGINE';
  }
}

export const describeSharedImage = (address: string, width = 0, height = 0) => ({
  File: 'Immagine condivisa',
  Formato: imageFormatLabel(address),
  Dimensioni: width && height ? `${width} × ${height} px` : 'In caricamento',
  Origine: 'Vesk',
});
