/**
 * Holds a fixed playlist, each entry giving title, artist, album, seconds and hue, and lays the
 * songs end to end on one timeline. The first starts at 0 ms, the second at 214000, the third at
 * 401000.
 */
const songs = [
  ['Luci sul Naviglio', 'Marea Bassa', 'Acque ferme', 214, 205],
  ['Turno di notte', 'Officina Lunare', 'Ferro e velluto', 187, 265],
  ['Caffè delle sei', 'Nina Ortensia', 'Mattine', 232, 25],
  ['Segatura e stelle', 'I Truciolari', 'Bottega aperta', 198, 45],
  ['Ultimo regionale', 'Binario Nove', 'Coincidenze', 246, 345],
  ['Vento di vendemmia', 'Coro dei Filari', 'Settembre', 205, 140],
] as const;

/** Invented music, which the demonstration plays round and round. */
export const tracks = songs.map(([name, artist, album, seconds, hue], place) => ({
  id: `Dimostrazione${String(place + 1).padStart(9, '0')}`,
  name,
  artist,
  album,
  hue,
  durationMs: seconds * 1000,
  startMs: songs.slice(0, place).reduce((sum, song) => sum + song[3] * 1000, 0),
}));
export type Track = (typeof tracks)[number];

/**
 * One full round: 1282 seconds, so 1282000 ms.
 */
export const playlistMs = tracks.reduce((sum, { durationMs }) => sum + durationMs, 0);
export const findTrack = (id: string) => tracks.find((track) => track.id === id);
