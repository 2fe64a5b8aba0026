// oxlint-disable unicorn/require-post-message-target-origin -- a worker reaches only its own origin
// Receives pushes apart from any page: tells the open windows, and shows a notification when
// nobody is looking. The text of a chat message never reaches the system's notification.
const inbox = '/Notifiche';
const defaultIcon = '/icon-192.png';
const carried = [
  'notification_id',
  'message_id',
  'message_date',
  'conversation_id',
  'entity_id',
  'status',
  'read_at',
  'actor_context_type',
  'actor_context_id',
  'context_type',
  'context_id',
];

self.addEventListener('install', (event) => event.waitUntil(self.skipWaiting()));
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('push', (event) => event.waitUntil(receive(readPayload(event.data))));
self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification.data ?? {}));
});

const openWindows = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true });

function readPayload(data) {
  if (!data) return {};
  const text = data.text();
  try {
    const payload = JSON.parse(text);
    if (payload && typeof payload === 'object') return payload;
  } catch {
    // Not ours: shown as it is.
  }
  return { title: 'Vesk', body: text };
}

function typeOf({ notification_type: type, tag }) {
  if (type) return String(type);
  return String(tag ?? '').includes('new_message') ? 'new_message' : '';
}

async function receive(payload) {
  const type = typeOf(payload);
  const isMessage = type === 'new_message';
  const text = payload.body || payload.message || null;
  const details = Object.fromEntries(carried.map((name) => [name, payload[name] ?? null]));
  details.conversation_id ??= details.entity_id;

  const windows = await openWindows();
  for (const page of windows) {
    page.postMessage({
      type: 'VeskPushNotificationReceived',
      notification_type: type,
      title: payload.title ?? null,
      body: text,
      message: text,
      ...details,
    });
  }
  if (isMessage && windows.some((page) => page.visibilityState === 'visible')) return;

  const id = payload.notification_id;
  await self.registration.showNotification(
    isMessage ? 'Nuovo messaggio' : payload.title || 'Vesk',
    {
      body: isMessage ? 'Hai 1 nuovo messaggio' : text || 'Hai una nuova notifica.',
      icon: payload.icon || defaultIcon,
      badge: payload.badge || defaultIcon,
      lang: payload.lang || 'it-IT',
      tag: payload.tag || (id ? `vesk-${id}` : 'vesk-notification'),
      renotify: true,
      data: { link: payload.link || inbox, notification_type: type, ...details },
    },
  );
}

/** The oldest supported phones lack `URL.canParse`. */
function canParse(link, base) {
  try {
    return Boolean(new URL(link, base));
  } catch {
    return false;
  }
}

/** A link never leaves the application: of an address elsewhere only the path counts. */
function ownAddress(link) {
  const { origin } = self.location;
  const isPath = typeof link === 'string' && link.startsWith('/') && canParse(link, origin);
  const { pathname, search, hash } = new URL(isPath ? link : inbox, origin);
  return new URL(pathname.replace(/^\/+/, '/') + search + hash, origin);
}

const pathOf = ({ pathname, search, hash }) => pathname + search + hash;

async function open({ link, notification_id, entity_id, context_type, context_id }) {
  const address = ownAddress(link);
  const page = (await openWindows()).find(({ url, focus }) => url && focus);
  if (page) {
    await page.focus();
    page.postMessage({
      type: 'VeskPushNotificationOpen',
      link: pathOf(address),
      notification_id: notification_id ?? null,
      entity_id: entity_id ?? null,
      context_type: context_type ?? null,
      context_id: context_id ?? null,
    });
    return;
  }
  // A new window must know for whom the notification was: another profile may be active in it.
  if (context_type && context_id) {
    address.searchParams.set('pushContextType', context_type);
    address.searchParams.set('pushContextId', context_id);
  }
  await self.clients.openWindow?.(pathOf(address));
}
