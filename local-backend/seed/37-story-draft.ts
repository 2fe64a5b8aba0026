/*
 * Leaves one unfinished story in the studio, with a picture, a sticker and a text laid over it.
 */
import { newId } from '../core/tools.ts';
import { openStudio } from './stories/publish.ts';
import { defineSeed } from './world.ts';

/** Giulia began a story yesterday evening and did not finish it. */
export default defineSeed(async (world) => {
  const { act, upload } = openStudio(world);
  world.daysAgo(1, '19:10');
  const words = { content: 'Quasi finita,\nmanca solo…', size: 30, bold: true, bgStyle: 'dark' };
  const overlays = [
    { id: 'sticker', type: 'sticker', content: '✨', x: 0.75, y: 0.25, scale: 1.5, rotation: 8 },
    { id: 'text', type: 'text', ...words, x: 0.5, y: 0.72, scale: 1 },
  ];
  // Only `create_draft` is sent and nothing publishes it, so it stays a draft. The picture is
  // uploaded before the command runs, because its id is part of the patch.
  await act('giulia', 'manage_ephemeral_content', {
    action: 'create_draft',
    kind: 'story',
    request_id: newId(),
    patch: {
      privacy: 'followers',
      lifetime: '24h',
      presentation: { overlays, filter_id: 'warm', aspect_ratio: '9:16' },
      media_ids: [await upload('giulia', 'sedia.webp')],
    },
  });
});
