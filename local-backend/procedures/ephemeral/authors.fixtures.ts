/*
 * Prepares people for tests of stories and reels. The demo world is emptied of such content, and
 * each author gets the client's real adapters, creator and UI services, all going through the
 * world's own fetch, so a test drives the same path as the app. The two services are shared by
 * reference among these parts, which lets a test replace a method in one place.
 */
import { readFileSync } from 'node:fs';
import { createClient } from '@supabase/supabase-js';
import { createEphemeralCreator } from '#features/ephemeral/adapter/creator.controller.ts';
import {
  createReelAdapter,
  createStoryAdapter,
} from '#features/ephemeral/adapter/ephemeral.adapter.ts';
import { createEphemeralUiServices } from '#features/ephemeral/adapter/uiServices.controller.ts';
import { localPublishableKey } from '../../core/project.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

const fileOf = (name: string, type: string) =>
  new Blob([readFileSync(new URL(`../../seed/stories/${name}`, import.meta.url))], { type });
export const picture = () => fileOf('media/pane.webp', 'image/webp');
export const clip = (name = 'media/pizza.mp4') => fileOf(name, 'video/mp4');

/**
 * Each call builds a new object with a new blob, so a test can change its input without affecting
 * another.
 */
export const storyInput = () => ({
  mediaBlob: picture(),
  caption: 'Buongiorno',
  visibility: { followers: true, recruiters: true },
  lifetime: '24h' as const,
});
export const reelInput = () => ({
  file: clip(),
  thumbnailFile: picture(),
  duration: 6,
  title: 'Al lavoro',
});

/** The demo people without stories or connections, each with the client's own services. */
export async function openAuthors() {
  const world = await openPeople();
  world.db.run('DELETE FROM ephemeral_content');
  world.runTasks();

  async function author(login: string, alias?: string) {
    const person = await world.person(login, alias);
    // Signed addresses repeat the origin, and the client trusts no plain one but its own backend's.
    const client = createClient('https://127.0.0.1', localPublishableKey, {
      auth: { persistSession: false, autoRefreshToken: false },
      global: { fetch: world.fetch },
    });
    // Until the session is set, the client has only the publishable key to send, so this is
    // awaited before anything calls the services.
    await client.auth.setSession(world.auth.startSession(person.account));
    // The copy is a plain object of this author's own, so `loseReply` can replace a method on it
    // without touching the adapter it came from.
    const storyService = { ...createStoryAdapter(client) };
    const reelService = { ...createReelAdapter(client) };
    const binding = { accountId: person.account.id, scope: person.acting };
    const options = { storyService, reelService, binding, isCurrent: () => true };
    const creator = createEphemeralCreator(options);
    const { storyUiService: stories, reelUiService: reels } = createEphemeralUiServices({
      ...options,
      creator,
    });
    return {
      ...person,
      ...options,
      creator,
      stories,
      reels,
      signed: { ...person.acting, expected_account_id: person.account.id },
      storyIds: async (asked = {}) =>
        (await stories.getVisibleStories(asked)).stories.map(({ id }) => id),
      reelIds: async () => (await reels.getVisibleFlashReels()).reels.map(({ id }) => id),
    };
  }

  const [giulia, marco, luca] = await Promise.all([
    author('giulia'),
    author('marco'),
    author('luca'),
  ]);
  // The first two are connected and the third is not, so tests can look at the same content from
  // both sides.
  world.befriend(giulia, marco);
  const countFiles = () =>
    world.db.all("SELECT 1 FROM media_asset WHERE purpose = 'ephemeral'").length;
  return { ...world, author, giulia, marco, luca, countFiles };
}

/** The next call is carried out, but its reply never arrives. */
export function loseReply<Name extends string>(
  service: Record<NoInfer<Name>, (...given: never[]) => Promise<unknown>>,
  name: Name,
): void {
  const send = service[name];
  service[name] = async (...given) => {
    // The real method is put back before the call goes out, so a retry gets through even while
    // this call is still under way.
    service[name] = send;
    // Waiting for the end means the work is stored by the time the error is thrown, which is the
    // case a retry has to cope with. If the call itself fails, its own error comes out instead of
    // the 503.
    await send(...given);
    throw Object.assign(new Error('lost'), { status: 503 });
  };
}
