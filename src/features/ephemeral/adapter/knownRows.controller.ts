import { isConflict } from '#core/data/refusals.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { type ContentRow, updatedRow } from './content.records.ts';
import type { ListOptions, StoryService } from './ephemeralCalls.records.ts';
import { createKeptCommands } from './keptCommands.controller.ts';

export const needsRefresh = () =>
  Object.assign(new Error('Aggiorna i contenuti prima di riprovare.'), {
    status: 409,
    code: 'EPHEMERAL_UI_STATE_REQUIRES_REFRESH',
  });

const interactions = ['like', 'view', 'not_interested'] as const;
type Interaction = (typeof interactions)[number];

interface InteractionCalls {
  send: StoryService['toggleLike'];
  readDetail: StoryService['getStoryDetail'];
}

/**
 * The stories and Reels that screens were given. Commands are made from these rows only, so each
 * names the revision that the person has seen.
 */
export function createKnownRows(acting: Acting, assertCurrent: () => void) {
  const rows = new Map<string, ContentRow>();
  const commands = createKeptCommands({ acting, assertCurrent, changed: needsRefresh });
  const guard = { assertCurrent };

  function remember(row: ContentRow): ContentRow {
    const before = rows.get(row.id);
    for (const kind of interactions) {
      const revision = `${kind}_revision` as const;
      // The read shows what became of a command whose reply was lost; kept, it would refuse the next.
      if (before && before[revision] !== row[revision]) commands.forget(`${kind}:${row.id}`);
    }
    rows.set(row.id, row);
    return row;
  }

  function rowOf(id: string): ContentRow {
    const row = rows.get(id);
    if (!row) throw needsRefresh();
    return row;
  }

  /** The revision that a change of the row has to name. */
  function revisionOf(id: string): number {
    const { revision } = rowOf(id);
    if (!revision) throw needsRefresh();
    return revision;
  }

  async function readList(read: StoryService['getVisibleStories'], options: ListOptions) {
    const { target_context_type, target_context_id, cursor, include_highlights } = options;
    const page = await read(
      {
        ...acting,
        ...(target_context_type && target_context_id && { target_context_type, target_context_id }),
        ...(cursor && { cursor }),
        ...(include_highlights !== undefined && { include_highlights }),
        limit: Math.min(options.limit ?? 40, 50),
      },
      guard,
    );
    assertCurrent();
    for (const row of page.items) remember(row);
    return page;
  }

  async function reread(readDetail: InteractionCalls['readDetail'], id: string) {
    const { item } = await readDetail({ ...acting, id }, guard);
    assertCurrent();
    if (item.id !== id) throw needsRefresh();
    return remember(item);
  }

  /** `wanted` is what the pressed heart said: a view's reply may know of a like that it doesn't show. */
  async function interact(
    kind: Interaction,
    id: string,
    calls: InteractionCalls,
    wanted?: boolean,
  ) {
    const { send, readDetail } = calls;
    const revisionName = `${kind}_revision` as const;
    const before = rowOf(id);
    const { viewer_has_liked, [revisionName]: revision } = before;
    const isLike = kind === 'like';
    if (typeof revision !== 'number' || (isLike && typeof viewer_has_liked !== 'boolean')) {
      throw needsRefresh();
    }
    const wish = {
      id,
      active: wanted ?? !(isLike && viewer_has_liked),
      expected_revision: revision,
    };
    const { item } = await commands
      .runSurely(`${kind}:${id}`, wish, (command) => send(command, guard))
      .catch(async (error: unknown) => {
        // Another tab was first. Without the new revision every further press would fail too.
        if (isConflict(error)) await reread(readDetail, id).catch(() => {});
        throw error;
      });
    const news = item ?? (await reread(readDetail, id));
    const { viewer_has_liked: liked, [revisionName]: next } = news;
    if (news.id !== id || typeof liked !== 'boolean' || typeof next !== 'number') {
      throw needsRefresh();
    }
    const counted = (before.likes_count ?? 0) + Number(liked) - Number(viewer_has_liked === true);
    const likes_count = news.likes_count ?? Math.max(0, counted);
    const row = remember({ ...updatedRow(before, news), likes_count });
    return { liked, likes_count, views_count: row.views_count ?? null };
  }

  return Object.freeze({
    acting,
    guard,
    commands,
    remember,
    rowOf,
    revisionOf,
    find: (id: string) => rows.get(id),
    readList,
    reread,
    interact,
    clear() {
      rows.clear();
      commands.clear();
    },
  });
}
export type KnownRows = ReturnType<typeof createKnownRows>;
