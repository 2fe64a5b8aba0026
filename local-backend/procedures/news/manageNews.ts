/*
 * Lists news articles and lets administrators publish and withdraw them. The accepted command has
 * one of three exact shapes, and the handler branches on `action`: a list is answered before the
 * check of the role, both writes come after it. The revision keeps writers apart, as publishing
 * expects 0 and withdrawing must name the current one. A withdrawn article keeps its row, so its
 * id cannot be published again.
 */
import {
  either,
  exact,
  integer,
  list,
  oneOf,
  optional,
  type Rule,
  text,
  timestamp,
  uuid,
} from '#core/data/exact.ts';
import {
  isNewsSourceLink,
  newsCategories,
  newsPage,
  newsWritten,
} from '#features/posts/adapter/replies.records.ts';
import { defineProcedure } from '../../core/procedure.ts';
import { refuse } from '../../core/refusal.ts';
import { actingMembers } from '../../domain/contexts.ts';
import { visibleText } from '../../domain/texts.ts';

const scope = {
  ...actingMembers,
  expected_account_id: optional(uuid),
};
const category = oneOf(...newsCategories);
/**
 * The pattern of `summary` asks for at least one character that is not white space, and
 * `rights_confirmed` accepts nothing but true.
 */
const article = exact({
  title: visibleText(1, 200),
  url: isNewsSourceLink as Rule<string>,
  source: visibleText(1, 160),
  summary: text(1, 600, /\S/),
  category,
  published_date: timestamp,
  rights_confirmed: oneOf(true),
});
const read = exact({
  ...scope,
  action: oneOf('list'),
  limit: optional(integer(1, 100)),
  offset: optional(integer(0)),
  categories: optional(list(category, newsCategories.length)),
});
const publish = exact({
  ...scope,
  action: oneOf('publish'),
  article_id: uuid,
  expected_revision: oneOf(0),
  mutation_id: uuid,
  article,
});
const unpublish = exact({
  ...scope,
  action: oneOf('unpublish'),
  article_id: uuid,
  expected_revision: integer(1),
  mutation_id: uuid,
});
const command = either(read, either(publish, unpublish));
const reply = either(newsPage, newsWritten);

/** Everybody reads; only administrators of the platform are the editorial team. */
export default defineProcedure({
  name: 'manage_news',
  actor: 'context',
  accepts: command,
  anyRole: true,
  // Both writes carry a `mutation_id`, by which a repeated command gets its first reply instead of
  // a conflict. A list has none and yields null.
  idempotency: (sent) => ('mutation_id' in sent ? sent.mutation_id : null),
  check: reply,
  handler({ db, account, context, payload }) {
    const scope = {
      success: true as const,
      context_type: context.type,
      context_id: context.id,
    };
    const can_publish = account.role === 'admin';
    if (payload.action === 'list') {
      const { limit = 40, offset = 0, categories = [] } = payload;
      // The categories arrive as JSON text, in which `[]` means no filter. The id settles the
      // order of articles with the same date, so that pages neither repeat nor skip one. One row
      // beyond the limit is read.
      const rows = db.all<{
        id: string;
        title: string;
        source: string;
        summary: string;
        category: (typeof newsCategories)[number];
        published_date: string;
        url: string;
        revision: number;
      }>(
        `SELECT id, title, source, summary, category, published_at AS published_date, url, revision
         FROM news_article WHERE is_listed
           AND (?1 = '[]' OR category IN (SELECT value FROM json_each(?1)))
         ORDER BY published_at DESC, id LIMIT ?2 OFFSET ?3`,
        categories,
        limit + 1,
        offset,
      );
      // With a limit of 40, a 41st row only proves that there is more and is cut off here.
      const items = rows.slice(0, limit);
      const has_more = rows.length > limit;
      return { ...scope, items, can_publish, has_more, next_offset: offset + items.length };
    }
    if (!can_publish) refuse(403, 'not_allowed');
    const { article_id, expected_revision } = payload;
    if (payload.action === 'publish') {
      // The confirmation is required but not stored; the remaining fields go into the columns of
      // the same names.
      const { published_date, rights_confirmed: _, ...words } = payload.article;
      if (db.get('SELECT 1 FROM news_article WHERE id = ?', article_id)) refuse(409, 'published');
      // Dates may come with any offset. Written in UTC they sort as text in the order of time.
      const published_at = new Date(published_date).toISOString();
      db.insert('news_article', { id: article_id, published_at, ...words });
    } else {
      // The revision is compared in the statement that writes. An unknown id, another revision and
      // an article already withdrawn all change no row and end in the same 409.
      const changed = db.run(
        `UPDATE news_article SET is_listed = 0, revision = revision + 1
         WHERE id = ? AND revision = ? AND is_listed`,
        article_id,
        expected_revision,
      );
      if (!changed) refuse(409, 'article_changed');
    }
    return { ...scope, article_id, revision: expected_revision + 1 };
  },
});
