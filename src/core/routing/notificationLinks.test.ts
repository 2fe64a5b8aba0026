/*
 * Checks the three ways in which a notification reaches a page: as an item that is turned into an
 * address, as a link opened from outside, and as part of an inbox reply. The fixtures at the top
 * are valid, and most refusals change a single field of one of them, so that a null or an error
 * can be traced to that field. Items and links that do not fit yield null one by one, whereas a
 * faulty inbox is refused as a whole.
 */
import { describe, expect, it } from 'vitest';
import {
  notificationTarget,
  notificationTargetPath,
  parsePracticalTestLink,
  parseSignalLink,
  validateNotificationInbox,
} from './notificationLinks.ts';

const id = '4b9a1a52-6f0e-4a55-9b0a-0f1f5f6c7d8e';
const scope = { isReady: true, context_type: 'worker', context_id: 'w1' } as const;

/**
 * Title and message must be exactly these: the inbox refuses a signal with a text of its own.
 * `secret` is there to show that unlisted metadata is dropped.
 */
const signal = {
  entity_type: 'opportunity_signal',
  type: 'opportunity_signal_received',
  title: 'Nuovo segnale Radar',
  message: 'Apri Quillorant per verificare il segnale e i consensi attuali.',
  entity_id: id,
  metadata: { reference_id: id, radar_event: 'flash', status: 'open', secret: 1 },
};
const practical = {
  entity_type: 'practical_test_result',
  type: 'practical_test_reviewed',
  title: 'Prova pratica valutata',
  message: 'Apri Quillorant per verificare la prova e i permessi attuali.',
  entity_id: id,
  metadata: { reference_id: id },
};
/**
 * The connection is named twice, and both ids must agree before the notice opens anything.
 */
const connection = {
  entity_type: 'connection',
  type: 'connection_request',
  entity_id: 'k1',
  metadata: { connection_id: 'k1', note: 'x' },
};
const like = { entity_type: 'post', type: 'post_like', entity_id: id, metadata: { note: 'x' } };

/**
 * Has no metadata at all, which a plain reference can do without.
 */
const message = { entity_type: 'conversation', type: 'new_message', entity_id: id };
const ending = { entity_type: 'job_request', type: 'job_expiring', entity_id: id };

describe('what a notification opens', () => {
  // The signal's `radar_event` becomes `opportunity_scope` in the address. The last item has no
  // entity, since its page needs no id.
  it.each([
    [signal, `/SignalCenter?signal_id=${id}&opportunity_scope=flash`],
    [practical, `/ProvePratiche?practical_test_id=${id}`],
    [connection, '/Network?view=received'],
    [like, `/Post?id=${id}`],
    [ending, `/Annunci?job_id=${id}`],
    [message, `/Messaggi?conversationId=${id}`],
    [{ type: 'company_verification' }, '/GestioneAzienda?manage=verification'],
  ])('$entity_type', (item, address) => {
    expect(notificationTargetPath(notificationTarget(item)!)).toBe(address);
  });

  // The `system` case still refers to a post with a valid id; the type alone decides that nothing
  // opens.
  it.each([
    ['a signal without its Radar', { ...signal, metadata: { reference_id: id } }],
    ['a test that refers to another', { ...practical, metadata: { reference_id: 'x' } }],
    ['a connection that refers to another', { ...connection, entity_id: 'k2' }],
    ['a post that was removed', { ...like, type: 'system' }],
    ['a message without its conversation', { ...message, entity_type: 'post' }],
    ['a like of nothing', { ...like, entity_id: null }],
  ])('nothing: %s', (_name, item) => {
    expect(notificationTarget(item)).toBeNull();
  });
});

describe('links from outside', () => {
  // A link from a push names the context it was meant for. The two parameters go together, and
  // they must match the current scope.
  const push = '&pushContextType=worker&pushContextId=w1';
  // The parameters are checked strictly: a missing Radar, a repeated one, an unknown name such as
  // `tab`, or an id like `1` each spoil the whole link.
  it.each([
    [`?signal_id=${id}&opportunity_scope=career`, true],
    [`?signal_id=${id}&opportunity_scope=career${push}`, true],
    [`?signal_id=${id}&opportunity_scope=career${push.replace('w1', 'w2')}`, false],
    [`?signal_id=${id}&opportunity_scope=career&pushContextId=w1`, false],
    [`?signal_id=${id}`, false],
    [`?signal_id=${id}&opportunity_scope=career&opportunity_scope=career`, false],
    [`?signal_id=${id}&opportunity_scope=career&tab=1`, false],
    ['?signal_id=1&opportunity_scope=career', false],
  ])('%s opens its signal: %s', (search, opens) => {
    const found = parseSignalLink('/SignalCenter', search, scope);
    expect(found).toEqual(opens ? { signalId: id, path: 'career' } : null);
  });

  it('opens a practical test with or without a Radar, never before a context is ready', () => {
    const search = `?practical_test_id=${id}`;
    // Unlike a signal, a test may come without a Radar; `path` is then null and the link still
    // opens.
    const found = { practicalTestId: id, path: null };
    expect(parsePracticalTestLink('/ProvePratiche', search, scope)).toEqual(found);
    const unready = { ...scope, isReady: false };
    expect(parsePracticalTestLink('/ProvePratiche', search, unready)).toBeNull();
  });
});

describe('the inbox', () => {
  // `change` is spread last and so overrides any default, the id included. `i` keeps the ids of
  // several items apart.
  const item = (change: object, i = 0) => ({
    id: `n${i}`,
    recipient_context_type: 'worker',
    recipient_context_id: 'w1',
    type: 'post_like',
    title: 'Marco',
    message: 'ha messo mi piace',
    is_read: false,
    created_date: '2026-01-05T10:00:00Z',
    ...change,
  });
  // The count defaults to the number of items, which is right as long as all of them are unread.
  const inbox = (notifications: object[], unread_count = notifications.length) => ({
    data: { context_type: 'worker', context_id: 'w1', notifications, unread_count },
  });

  it('keeps of each reference no more than its target needs', () => {
    const strange = { ...connection, entity_id: 'k2' };
    // `map` passes the index as `i`, giving the ids `n0` to `n6`; equal ids would have the inbox
    // refused.
    const items = [signal, practical, connection, like, ending, strange, {}].map(item);
    const read = validateNotificationInbox(inbox(items), scope);
    expect(read.unreadCount).toBe(7);
    // The last two items stay in the inbox but lose their reference: one names two different
    // connections, the other names no post.
    expect(read.items.map(({ entity_id, metadata }) => [entity_id, metadata])).toEqual([
      [id, { reference_id: id, radar_event: 'flash', status: 'open' }],
      [id, { reference_id: id, radar_event: null, status: undefined }],
      ['k1', { connection_id: 'k1' }],
      [id, {}],
      [id, {}],
      [null, {}],
      [null, {}],
    ]);
  });

  it('takes a hundred items', () => {
    const hundred = Array.from({ length: 100 }, (_, i) => item({}, i));
    expect(validateNotificationInbox(inbox(hundred), scope).items).toHaveLength(100);
    // The 101st item is valid in itself and has an id of its own, so only the number of items can
    // cause the refusal.
    expect(() => validateNotificationInbox(inbox([...hundred, item({}, 100)]), scope)).toThrow(
      'INVALID_INBOX_RECEIPT',
    );
  });

  // Each reply has one fault. In the first, one unread item stands against a count of 0; in the
  // second, both items get the default id `n0`.
  it.each([
    ['a wrong count of unread items', inbox([item({})], 0)],
    ['the same id twice', inbox([item({}), item({})])],
    ['somebody else’s notification', inbox([item({ recipient_context_id: 'w2' })])],
    ['a signal that names its sender', inbox([item({ ...signal, actor_name: 'Marco' })])],
    ['a signal with a text of its own', inbox([item({ ...signal, title: 'Marco ti cerca' })])],
    ['an impossible date', inbox([item({ created_date: 'ieri' })])],
    ['no answer', null],
  ])('is refused whole for %s', (_name, reply) => {
    expect(() => validateNotificationInbox(reply, scope)).toThrow('INVALID_INBOX_RECEIPT');
  });
});
