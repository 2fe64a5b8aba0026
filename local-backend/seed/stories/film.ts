// Makes the files in `media/` from the drawn pictures: `node local-backend/seed/stories/film.ts`.
// Needs ffmpeg. The results are committed, so nobody else does.
import { execFileSync } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { highlights, reels, todaysStories } from './demoStories.ts';

const path = (name: string) => fileURLToPath(new URL(name, import.meta.url));
const ffmpeg = (...options: string[]) =>
  execFileSync('ffmpeg', ['-loglevel', 'error', '-y', ...options]);
const words = (options: string) => options.split(' ');

const seconds = 6;
/** The camera swings from the middle to either side and back, so the clip loops without a jump. */
const swing = `(iw-ow)/2*(1+0.6*sin(2*PI*t/${seconds}))`;

function still(scene: string): void {
  const upright = 'scale=-2:1280:flags=lanczos,crop=720:1280';
  ffmpeg('-i', path(`../pictures/${scene}.webp`), '-vf', upright, path(`media/${scene}.webp`));
}

function clip(scene: string, index: number): void {
  const root = 196 * 2 ** (((index * 5) % 12) / 12);
  const chord = [1, 1.25, 1.5].map((step) => `sin(2*PI*${(root * step).toFixed(1)}*t)`).join('+');
  ffmpeg(
    ...words('-loop 1 -framerate 30 -i'),
    path(`../pictures/${scene}.webp`),
    ...words(`-f lavfi -i aevalsrc=0.04*(${chord})*sin(PI*t/${seconds}):s=22050 -t ${seconds}`),
    ...words(
      `-vf scale=-2:1920,format=rgb24,crop=1080:1920:'${swing}':0,scale=540:960,format=yuv420p`,
    ),
    ...words('-c:v libx264 -profile:v main -crf 30 -c:a aac -b:a 24k'),
    ...words('-movflags +faststart -map_metadata -1 -bitexact'),
    path(`media/${scene}.mp4`),
  );
}

const scenesOf = (items: readonly { scene: string }[]) => [
  ...new Set(items.map(({ scene }) => scene)),
];

scenesOf([...todaysStories, ...highlights, ...reels]).forEach(still);
scenesOf([...reels, ...todaysStories.filter(({ isClip }) => isClip)]).forEach(clip);
// For tests of the limit.
ffmpeg(
  ...words('-f lavfi -i color=navy:36x64:r=2:d=16 -pix_fmt yuv420p -bitexact'),
  path('tooLong.mp4'),
);
