/*
 * Checks notification data from the backend, turns it into typed targets, and converts between
 * targets and addresses inside the application. A single notification passes through a chain of
 * parsers that each answer null when the record is not theirs or contradicts itself, and the
 * resulting target can then be written as a path. The link parsers go the other way and also weigh
 * the current scope. Inbox validation runs the same chain on each item and stores reduced metadata
 * that still satisfies the parsers, so a stored item can be resolved again later.
 */
import { codeError } from '#core/data/errors.ts';
import { isCount, isRecord, isUuidString, type PlainRecord } from '#core/data/guards.ts';
import { unwrapDataOrEmpty } from '#core/identity/identity.ts';
import type { ScopeRef } from '#core/identity/scope.ts';
import { readTimestamp } from '#core/data/time.ts';
import { noticeThings, thingNamed, type ThingName } from './noticeThings.ts';

/** The two Radars: long-term positions and jobs for now. */
export type RadarPath = 'career' | 'flash';
interface SignalTarget {
  signalId: string;
  path: RadarPath;
}
/**
 * Unlike a signal, a practical test may come without a Radar; its address then has no
 * opportunity_scope parameter.
 */
interface PracticalTestTarget {
  practicalTestId: string;
  path: RadarPath | null;
}
interface ConnectionTarget {
  connectionId: string;
  view: 'received' | 'accepted' | 'sent' | 'radar';
}
/** What opens by its id alone. */
interface ThingTarget {
  thing: ThingName;
  id: string;
}
export type NotificationTarget =
  SignalTarget | PracticalTestTarget | ConnectionTarget | ThingTarget;

interface NotificationItem {
  entity_type?: unknown;
  type?: unknown;
  entity_id?: unknown;
  metadata?: unknown;
}
export interface InboxItem {
  id: string;
  type: string;
  title: string;
  message: string;
  is_read: boolean;
  created_date: string;
  entity_type: unknown;
  entity_id: string | null;
  metadata: PlainRecord;
}
export interface NotificationInbox {
  items: InboxItem[];
  unreadCount: number;
  /** In a conversation that is neither archived nor silenced. */
  hasUnreadMessages: boolean;
}

const signalNotificationTitles = {
  opportunity_signal_received: 'Nuovo segnale Radar',
  opportunity_signal_response: 'Risposta a un segnale Radar',
};
export const practicalTestNotificationTitles = {
  practical_test_proposed: 'Nuova proposta di prova pratica',
  practical_test_response: 'Risposta alla prova pratica',
  practical_test_submitted: 'Prova pratica consegnata',
  practical_test_reviewed: 'Prova pratica valutata',
};
/** These notifications name nobody and quote nothing, whatever the backend puts into them. */
const anonymousNotices: Readonly<
  Record<string, { titles: Readonly<Record<string, string>>; message: string }>
> = {
  opportunity_signal: {
    titles: signalNotificationTitles,
    message: 'Apri Quillorant per verificare il segnale e i consensi attuali.',
  },
  practical_test_result: {
    titles: practicalTestNotificationTitles,
    message: 'Apri Quillorant per verificare la prova e i permessi attuali.',
  },
};
const connectionViews = {
  connection_request: 'received',
  connection_accepted: 'accepted',
  connection_rejected: 'sent',
  radar_visibility_request: 'radar',
} as const satisfies Record<string, ConnectionTarget['view']>;

/** No notice of another type can be sent: whoever adds one says here what it opens. */
export type NoticeType =
  | keyof typeof noticeThings
  | keyof typeof signalNotificationTitles
  | keyof typeof practicalTestNotificationTitles
  | keyof typeof connectionViews;

function isRadarPath(value: unknown): value is RadarPath {
  return value === 'career' || value === 'flash';
}

/** The thing that an anonymous notification refers to, when it refers to it consistently. */
function referenceOf(item: NotificationItem, entityType: string) {
  // The assertion holds because both callers pass a literal key of anonymousNotices.
  const { titles } = anonymousNotices[entityType]!;
  const { entity_type, type, entity_id, metadata } = item;
  // hasOwn keeps inherited names out: a type of "constructor" would pass an "in" check but is
  // refused here.
  if (entity_type !== entityType || typeof type !== 'string' || !Object.hasOwn(titles, type)) {
    return null;
  }
  // The id has to appear twice, as entity_id and as metadata.reference_id, with identical
  // spelling. The comparison is exact, so a difference in letter case alone also refuses the
  // reference.
  if (!isUuidString(entity_id) || !isRecord(metadata) || metadata.reference_id !== entity_id) {
    return null;
  }
  // An absent Radar and an unknown one are different cases. With no radar_event the result is {
  // id, path: null }, with "flash" it is { id, path: "flash" }, and with any other value the whole
  // reference is refused.
  const path = metadata.radar_event ?? null;
  return path === null || isRadarPath(path) ? { id: entity_id, path } : null;
}

function parseSignalNotification(item: NotificationItem): SignalTarget | null {
  const found = referenceOf(item, 'opportunity_signal');
  // A signal cannot be addressed without its Radar, so the null path that referenceOf tolerates is
  // turned into a refusal here.
  return found?.path ? { signalId: found.id, path: found.path } : null;
}

function parsePracticalTestNotification(item: NotificationItem): PracticalTestTarget | null {
  const found = referenceOf(item, 'practical_test_result');
  return found && { practicalTestId: found.id, path: found.path };
}

function connectionNotificationTarget(item: NotificationItem): ConnectionTarget | null {
  const { entity_type, type, entity_id: id, metadata } = item;
  if (entity_type !== 'connection' || typeof type !== 'string') return null;
  if (!Object.hasOwn(connectionViews, type) || typeof id !== 'string') return null;
  // Connection ids need not be UUIDs. They must hold 1 to 120 characters without white space at
  // either end, and the next check requires the same id in the metadata.
  if (!id || id.length > 120 || id !== id.trim()) return null;
  if (!isRecord(metadata) || metadata.connection_id !== id) return null;
  return { connectionId: id, view: connectionViews[type as keyof typeof connectionViews] };
}

function thingTarget({ entity_type, type, entity_id }: NotificationItem): ThingTarget | null {
  const thing =
    typeof type === 'string' && Object.hasOwn(noticeThings, type)
      ? noticeThings[type as keyof typeof noticeThings]
      : null;
  if (!thing) return null;
  const { entity } = thingNamed(thing);
  // A thing without an entity opens without an id, so neither entity_type nor entity_id of the
  // notification is looked at.
  if (!entity) return { thing, id: '' };
  // The id is lowercased so that one thing gets one address however the backend spelled its UUID.
  return entity_type === entity && isUuidString(entity_id)
    ? { thing, id: entity_id.toLowerCase() }
    : null;
}

/** What a notification opens; null when it opens nothing. */
export function notificationTarget(item: NotificationItem): NotificationTarget | null {
  // The first three parsers demand different entity_type values, so at most one of them can match.
  // The last one selects by type and takes what they left, which is why a refusal has to be null
  // and not an exception.
  return (
    parseSignalNotification(item) ??
    parsePracticalTestNotification(item) ??
    connectionNotificationTarget(item) ??
    thingTarget(item)
  );
}

export function notificationTargetPath(target: NotificationTarget): string {
  // Targets carry no common tag; the property that only one kind has tells them apart.
  if ('thing' in target) return thingNamed(target.thing).path(target.id);
  if ('view' in target) {
    return target.view === 'radar' ? '/Network?tab=radar' : `/Network?view=${target.view}`;
  }
  const page =
    'signalId' in target
      ? `/SignalCenter?signal_id=${target.signalId}`
      : `/ProvePratiche?practical_test_id=${target.practicalTestId}`;
  // A signal with id X on the flash Radar becomes
  // /SignalCenter?signal_id=X&opportunity_scope=flash. A practical test with a null path ends
  // after its id.
  return target.path ? `${page}&opportunity_scope=${target.path}` : page;
}

/**
 * Reads the id and the Radar of such an address. A link from a push message also names the context
 * it was meant for; under another one it must open nothing.
 */
function parseTargetLink(search: string, idName: string, scope: ScopeRef) {
  const query = new URLSearchParams(search);
  const names = [...query.keys()];
  const known = [idName, 'opportunity_scope', 'pushContextType', 'pushContextId'];
  // Repeated parameters are refused because get() would silently take the first. With signal_id
  // given twice there are two names but a set of one.
  if (!scope.isReady || new Set(names).size !== names.length) return null;
  // An unknown parameter refuses the link instead of being ignored, so a new parameter must be
  // added to the known names before links may carry it.
  if (names.some((name) => !known.includes(name))) return null;
  const id = query.get(idName);
  const path = query.get('opportunity_scope');
  if (!isUuidString(id) || (path !== null && !isRadarPath(path))) return null;
  // Either push parameter is enough to mark the link as pushed, and then both must equal the
  // current scope. A link with neither is accepted under any ready scope.
  const pushed = query.has('pushContextType') || query.has('pushContextId');
  const meantForScope =
    query.get('pushContextType') === scope.context_type &&
    query.get('pushContextId') === scope.context_id;
  return pushed && !meantForScope ? null : { id, path };
}

export function parseSignalLink(
  pathname: string,
  search: string,
  scope: ScopeRef,
): SignalTarget | null {
  const found = pathname === '/SignalCenter' ? parseTargetLink(search, 'signal_id', scope) : null;
  // A link to a signal must name its Radar, just as the notification must; the practical test link
  // below accepts one without.
  return found?.path ? { signalId: found.id, path: found.path } : null;
}

export function parsePracticalTestLink(
  pathname: string,
  search: string,
  scope: ScopeRef,
): PracticalTestTarget | null {
  if (pathname !== '/ProvePratiche') return null;
  const found = parseTargetLink(search, 'practical_test_id', scope);
  return found && { practicalTestId: found.id, path: found.path };
}

/** A backend that does not say so has at least sent a notice, which goes once the chat is read. */
function hasUnreadMessages(answer: PlainRecord, items: readonly (InboxItem | null)[]): boolean {
  const { has_unread_messages: said } = answer;
  // Only a real boolean is believed. Any other value, including a missing one, falls back to
  // looking for an unread new_message item.
  if (typeof said === 'boolean') return said;
  return items.some((item) => item?.type === 'new_message' && !item.is_read);
}

/** One item that cannot be trusted refuses the whole inbox: a partial one would hide messages. */
export function validateNotificationInbox(reply: unknown, scope: ScopeRef): NotificationInbox {
  const answer = unwrapDataOrEmpty(reply);
  const { context_type, context_id, notifications, unread_count } = answer;
  // A reply for another context is refused even when its items are well formed, so a late answer
  // cannot fill the inbox of the profile now in use.
  const forScope = context_type === scope.context_type && context_id === scope.context_id;
  if (forScope && Array.isArray(notifications) && notifications.length <= 100) {
    const items = notifications.map((item: unknown) => readInboxItem(item, scope));
    const sound = items.every((item) => item !== null);
    // Ids must be unique: three items with ids a, b, a give a set of two and refuse the reply.
    const distinct = new Set(items.map((item) => item?.id)).size === items.length;
    const unread = items.filter((item) => item?.is_read === false).length;
    // The backend's count must agree with the items. Of three items with one read, unread_count
    // must be 2, so the list has to contain every unread item that the count covers.
    if (sound && distinct && isCount(unread_count) && unread_count === unread) {
      return { items, unreadCount: unread, hasUnreadMessages: hasUnreadMessages(answer, items) };
    }
  }
  throw codeError('INVALID_INBOX_RECEIPT');
}

function readInboxItem(item: unknown, scope: ScopeRef): InboxItem | null {
  if (!isRecord(item)) return null;
  const { id, type, title, message, is_read, created_date, entity_type } = item;
  const forScope =
    item.recipient_context_type === scope.context_type &&
    item.recipient_context_id === scope.context_id;
  // Each item must also name this scope as its recipient; the context on the envelope alone is not
  // enough.
  if (!forScope || typeof id !== 'string' || !id || typeof type !== 'string') return null;
  if (typeof title !== 'string' || title.length > 200) return null;
  if (typeof message !== 'string' || message.length > 2000) return null;
  if (typeof is_read !== 'boolean' || typeof created_date !== 'string') return null;
  // Text that is no date is refused here. A date that parses but that readTimestamp cannot convert
  // keeps its original text below.
  if (Number.isNaN(Date.parse(created_date))) return null;
  const reference = readReference(item, type, title, message);
  if (!reference) return null;
  // entity_type is carried over unchecked because notificationTarget needs it when the stored item
  // is opened, and does its own checks on it.
  const written = { id, type, title, message, is_read, entity_type };
  return { ...written, created_date: readTimestamp(created_date) ?? created_date, ...reference };
}

/** What the item keeps of the thing it refers to: no more than its target needs. */
function readReference(
  item: PlainRecord,
  type: string,
  title: string,
  message: string,
): Pick<InboxItem, 'entity_id' | 'metadata'> | null {
  const target = notificationTarget(item);
  // The notice is chosen by entity_type alone, before the target is considered. An item that
  // claims to be anonymous is therefore held to the strict rules below even if its reference did
  // not parse.
  const notice =
    typeof item.entity_type === 'string' && Object.hasOwn(anonymousNotices, item.entity_type)
      ? anonymousNotices[item.entity_type]!
      : null;
  // An ordinary item without a target is kept, with a null entity_id and empty metadata: it can be
  // read but opens nothing.
  if (!notice) {
    if (target && 'thing' in target) return { entity_id: target.id || null, metadata: {} };
    const connectionId = target && 'connectionId' in target ? target.connectionId : null;
    return {
      entity_id: connectionId,
      metadata: connectionId ? { connection_id: connectionId } : {},
    };
  }
  const actor = ['actor_context_type', 'actor_context_id', 'actor_name', 'actor_image'];
  // An anonymous item is refused when its reference is inconsistent or when one of the actor
  // fields is filled. Null and missing both count as not filled.
  if (!target || !('path' in target) || actor.some((field) => item[field] != null)) return null;
  // The texts must equal the fixed ones, and the title must be the one for this very type, so a
  // practical_test_reviewed item under the title for practical_test_submitted is refused.
  if (title !== notice.titles[type] || message !== notice.message) return null;
  const id = 'signalId' in target ? target.signalId : target.practicalTestId;
  // The cast holds because only referenceOf yields a target with a path, and it has already
  // checked that metadata is a record. The status is passed on as it came.
  const { status } = item.metadata as PlainRecord;
  return { entity_id: id, metadata: { reference_id: id, radar_event: target.path, status } };
}
