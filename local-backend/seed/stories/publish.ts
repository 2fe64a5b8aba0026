/*
 * Fills the demo world with stories and reels by sending the backend the commands that its users
 * send. openStudio closes over one world, and its functions act through whichever worker or
 * company is named. To publish, the media are uploaded first, then a draft is created and
 * published, and last the named people react to it. They all share the world's clock, which each
 * reaction moves on, so calls belong one after the other.
 */
import { readFileSync } from 'node:fs';
import { reelPrice } from '#features/creator/reel/reelForm.records.ts';
import { minute } from '../../core/clock.ts';
import { newId } from '../../core/tools.ts';
import type { World } from '../world.ts';
import type { DemoReel, DemoStory } from './demoStories.ts';

/** Publishes and reacts as the people of the demo world do. */
export function openStudio({ backend, through }: World) {
  const { clock, db } = backend;
  // Seven minutes on, but never past the real present: from 09:58, with the time now 10:00, it
  // goes to 10:00 and not to 10:05.
  const later = () => clock.fix(Math.min(clock.ms() + 7 * minute, Date.now()));

  const act = (name: string, procedure: string, payload: object) =>
    through(name).act<{ id: string }>(procedure, { command_id: newId(), ...payload });

  // Needs a name that has a row in worker_profile: without one, the destructuring throws. The rate
  // becomes text because reelPrice takes the price as text.
  function rateOf(name: string) {
    const { rate } = db.get<{ rate: number }>(
      "SELECT flash_profile ->> 'hourly_rate' AS rate FROM worker_profile WHERE id = ?",
      through(name).id,
    )!;
    return reelPrice({ priceText: String(rate), priceType: 'hourly' });
  }

  function upload(name: string, file: string, purpose = 'primary'): Promise<string> {
    const media = new Blob([readFileSync(new URL(`media/${file}`, import.meta.url))]);
    return through(name).upload('ephemeral-media', { purpose }, media);
  }

  async function publish(by: string, kind: string, patch: object): Promise<string> {
    // The same patch goes with both steps, the draft and its publication.
    const write = (payload: object) => act(by, 'manage_ephemeral_content', { ...payload, patch });
    const { id } = await write({ action: 'create_draft', kind, request_id: newId() });
    // Counts on the draft being at revision 1, so no other change may come between these two
    // commands.
    await write({ action: 'publish', id, expected_revision: 1 });
    return id;
  }

  async function mark(id: string, action: 'view' | 'like', names: string | undefined) {
    // Names are separated by single spaces, and undefined means no reactions. An empty string
    // would not do for that: it splits into one empty name.
    for (const name of names?.split(' ') ?? []) {
      later();
      const wish = { action, id, active: true, expected_revision: 0 };
      await act(name, 'manage_ephemeral_interaction', wish);
    }
  }

  async function tellStory(story: DemoStory & { title?: string }) {
    const { by, scene, text, sticker, isClip, title } = story;
    const words = { id: 'text', type: 'text', content: text, x: 0.5, y: 0.74, scale: 1 };
    const emoji = {
      id: 'sticker',
      type: 'sticker',
      content: sticker,
      x: 0.76,
      y: 0.24,
      scale: 1.4,
    };
    const overlays = [
      {
        ...words,
        size: 24,
        color: '#ffffff',
        bold: true,
        bg: true,
        bgStyle: 'dark',
        align: 'center',
      },
      ...(sticker ? [{ ...emoji, rotation: 10 }] : []),
    ];
    // The upload is awaited while this argument is built, so the file is there before the draft. A
    // title makes the story a highlight; without one, highlight_title is undefined and drops out
    // when the payload becomes JSON.
    const id = await publish(by, 'story', {
      privacy: 'followers',
      lifetime: title ? 'highlight' : '24h',
      highlight_title: title,
      presentation: { overlays, aspect_ratio: '9:16' },
      media_ids: [await upload(by, `${scene}.${isClip ? 'mp4' : 'webp'}`)],
    });
    await mark(id, 'view', story.seenBy);
    await mark(id, 'like', story.likedBy);
  }

  async function showReel({
    by,
    scene,
    title,
    category,
    showsRate,
    likedBy,
    comments = [],
  }: DemoReel) {
    const id = await publish(by, 'reel', {
      title,
      category,
      privacy: 'public',
      presentation: showsRate ? { ...rateOf(by), show_rate: true } : {},
      media_ids: [await upload(by, `${scene}.mp4`), await upload(by, `${scene}.webp`, 'thumbnail')],
    });
    // Whoever likes a reel has viewed it first. Two likers make four reactions, which move the
    // clock by up to 28 minutes before the first comment.
    await mark(id, 'view', likedBy);
    await mark(id, 'like', likedBy);
    for (const [name, text] of comments) {
      later();
      const comment = { action: 'create', content_id: id, request_id: newId(), text };
      await act(name, 'manage_ephemeral_comment', comment);
    }
  }

  return { act, upload, tellStory, showReel };
}
