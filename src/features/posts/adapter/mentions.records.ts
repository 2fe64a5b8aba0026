import { isAlias } from '#core/identity/alias.ts';
import { createBackendError } from '#core/data/errors.ts';
import { also, contextType, exact, list, optional, type Rule, text } from '#core/data/exact.ts';
import { isRecord } from '#core/data/guards.ts';
import { profilePath } from '#core/routing/paths.ts';
import type { PostRecord } from './post.records.ts';
import type { ContextType } from '#core/identity/scope.ts';

export interface PostMention {
  context_type: ContextType;
  context_id?: string;
  alias: string;
}

/** What keeps a text from being published, although its post or place is there. */
export const mentionGoneText =
  'Un profilo menzionato non è più disponibile. Togli la menzione e riprova.';

const maxMentions = 20;

const aliasCharacters = 'a-zA-Z0-9._-';
/** An address such as "sara@esempio" mentions nobody. The full stop after an alias belongs to it. */
const opening = String.raw`(?<![\p{L}\p{N}_.@-])@`;
const token = new RegExp(`${opening}([${aliasCharacters}]+)`, 'gu');
/** People are also looked for by name: "@Niccolò", "@D’Amico". */
const nameCharacters = String.raw`\p{L}\p{M}\p{N}._-`;
const nameAtEnd = new RegExp(`${opening}(['’${nameCharacters}]*)$`, 'u');
/** An apostrophe that ends the word is a quotation mark. */
const nameRest = new RegExp(`^(?:[${nameCharacters}]|['’](?=\\p{L}))*`, 'u');

// oxlint-disable-next-line no-control-regex
const contextId = also(text(1, 120), (id) => id === id.trim() && !/[\u0000-\u001f\u007f]/.test(id));
const mention = exact({
  context_type: contextType,
  context_id: optional(contextId),
  alias: isAlias as Rule<string>,
});
const mentionList = list(mention, maxMentions);

/** A mention may also come as text: "worker:luca:Luca Bianchi". */
function fromText(entry: unknown): unknown {
  const parts = typeof entry === 'string' && entry.length <= 512 && entry.split(':');
  return parts && parts.length > 2 ? { context_type: parts[0], alias: parts[1] } : entry;
}

function withLowerAlias(entry: unknown): unknown {
  const { alias } = isRecord(entry) ? entry : {};
  return typeof alias === 'string' ? { ...(entry as object), alias: alias.toLowerCase() } : entry;
}

/** The mentions in the one form that the backend takes, or null when the text does not bear them. */
function normalise(mentions: unknown, content: unknown): PostMention[] | null {
  if (!Array.isArray(mentions) || typeof content !== 'string') return null;
  const entries = mentions.map((entry) => withLowerAlias(fromText(entry)));
  if (!mentionList(entries)) return null;
  const written = new Set([...content.matchAll(token)].map(([, alias]) => alias!.toLowerCase()));
  const isWritten = ({ alias }: PostMention) => written.delete(alias);
  if (!entries.every(isWritten)) return null;
  return entries.sort((a, b) => (a.alias < b.alias ? -1 : 1));
}

export function normalizeCommentMentions(mentions: unknown, content: unknown): PostMention[] {
  const found = normalise(mentions, content);
  if (!found) throw createBackendError(400, 'INVALID_COMMENT_MENTIONS');
  return found;
}

const namesContext = (entry: unknown) => isRecord(entry) && Boolean(entry.context_id);

/** A post must name the very profile; a comment may do with the alias. */
export function normalizePostMentions(mentions: unknown, content: unknown): PostMention[] {
  const isNamed = Array.isArray(mentions) && mentions.every(namesContext);
  const found = isNamed ? normalise(mentions, content) : null;
  if (!found) throw createBackendError(400, 'INVALID_POST_MENTIONS');
  return found;
}

/** Those that the text still bears, as they were given. */
export function filterValidMentions<M>(mentions: readonly M[], content: unknown): M[] {
  return mentions.filter((entry) => namesContext(entry) && normalise([entry], content));
}

export function mentionsFromPost(post: Pick<PostRecord, 'content' | 'mentions'>): PostMention[] {
  const entries = (post.mentions ?? []).map(({ context_type, context_id, token_alias }) => ({
    context_type,
    context_id,
    alias: token_alias,
  }));
  return filterValidMentions(entries as PostMention[], post.content ?? '');
}

/** Writes something else where the text names these aliases. */
export const replaceMentions = (content: string, aliases: readonly string[], instead: string) =>
  content.replace(token, (written, alias: string) =>
    aliases.includes(alias.toLowerCase()) ? instead : written,
  );

interface MentionQuery {
  /** The place of the at sign, and the end of the word under the caret. */
  start: number;
  end: number;
  query: string;
}

/** The mention that is being typed at the caret. */
export function findMentionQuery(content: unknown, caret: unknown): MentionQuery | null {
  if (typeof content !== 'string' || !Number.isInteger(caret)) return null;
  const at = caret as number;
  if (at < 0 || at > content.length) return null;
  const typed = nameAtEnd.exec(content.slice(0, at));
  if (!typed) return null;
  const [rest] = nameRest.exec(content.slice(at))!;
  return { start: typed.index, end: at + rest.length, query: typed[1]! };
}

/** Puts the chosen profile in the place of what was typed. */
export function insertMention(
  text: string,
  { start, end }: Pick<MentionQuery, 'start' | 'end'>,
  { context_type, context_id, alias }: PostMention,
  mentions: readonly PostMention[] = [],
): { content: string; mentions: PostMention[]; caret: number } {
  const inserted = `@${alias} `;
  const content = text.slice(0, start) + inserted + text.slice(end);
  const kept = filterValidMentions<PostMention>(mentions, content);
  const others = kept.filter((mention) => mention.alias !== alias);
  return {
    content,
    mentions: normalizePostMentions([...others, { context_type, context_id, alias }], content),
    caret: start + inserted.length,
  };
}

interface MentionSegment {
  text: string;
  /** Null for plain text. */
  href: string | null;
}

/** The text in pieces, with a link for each profile that it mentions. */
export function splitMentionSegments({
  content,
  mentions,
}: Pick<PostRecord, 'content' | 'mentions'>): MentionSegment[] {
  const text = content ?? '';
  const links = new Map<unknown, string | null>();
  for (const mention of mentions ?? []) {
    const { token_alias: alias } = mention;
    const href = isAlias(alias) && profilePath(mention);
    // An alias that stands for two profiles leads to neither.
    if (href) links.set(alias, links.has(alias) ? null : href);
  }
  const segments: MentionSegment[] = [];
  let end = 0;
  const addPlain = (until?: number) => segments.push({ text: text.slice(end, until), href: null });
  for (const { 0: word, 1: alias, index } of text.matchAll(token)) {
    if (index > end) addPlain(index);
    segments.push({ text: word, href: links.get(alias!.toLowerCase()) ?? null });
    end = index + word.length;
  }
  if (end < text.length || !text) addPlain();
  return segments;
}
