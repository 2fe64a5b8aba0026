/*
 * Draws a track's cover as an SVG computed from its `hue`, so no image files are needed.
 */
import { definePage } from '../core/plainPage.ts';
import { refuse } from '../core/refusal.ts';
import { findTrack } from '../domain/music/catalogue.ts';

/** A sun over two hills, in the track's own colours. */
export default definePage({
  path: '/image/',
  handler({ rest }) {
    const { hue } = findTrack(rest) ?? refuse(404, 'unknown_cover');
    // A hue of 210 puts the sun at x = 30 + 10 = 40 and colours it with hue 380, which CSS wraps
    // round to 20.
    const cover = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
      <title>Dimostrazione</title>
      <path d="M0 0h100v100H0z" fill="hsl(${hue} 70% 58%)"/>
      <circle cx="${30 + (hue % 40)}" cy="42" r="20" fill="hsl(${hue + 170} 95% 80%)"/>
      <path d="M0 66q25-22 55-4t45-6v44H0z" fill="hsl(${hue + 15} 60% 36%)"/>
      <path d="M0 84q30-14 55-3t45-7v26H0z" fill="hsl(${hue + 30} 60% 20%)"/>
    </svg>`;
    return new Response(cover, {
      headers: { 'content-type': 'image/svg+xml', 'cache-control': 'public, max-age=86400' },
    });
  },
});
