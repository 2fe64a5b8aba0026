import { faultOf, type Rule, whole } from '#core/data/exact.ts';
import { isRecord, parseJson, type PlainRecord } from '#core/data/guards.ts';
import type { Backend } from '../backend.ts';
import type { Procedure } from './procedure.ts';
import {
  absentFrom,
  exactNumbers,
  leavesOutFalse,
  nullsOf,
  ownNotices,
  portraitMember,
  zonedIn,
} from './sparingTable.ts';

/*
 * The hosted backend owes clients less than this one gives them. In its sparing mode this one sends
 * nothing that only it knows, leaves out what is null, and writes times without their zone and exact
 * numbers as text. All replies and hints to browsers come through here.
 */

/** What a member becomes; `undefined` leaves it out. */
type Change = (value: unknown, name: string) => unknown;

function changed(value: unknown, change: Change): unknown {
  if (Array.isArray(value)) return value.map((item) => changed(item, change));
  if (!isRecord(value)) return value;
  const members = Object.entries(value).map(([name, member]) => {
    const next = change(member, name);
    return [name, next === member ? changed(member, change) : next] as const;
  });
  return Object.fromEntries(members.filter(([, member]) => member !== undefined));
}

/** Changes all members of whose new form the rule of the reply loses nothing. */
function whereAllowed(reply: unknown, check: Rule<unknown>, change: Change): unknown {
  const isAllowed = (value: unknown) => !faultOf(whole(check), value, true);
  const all = changed(reply, change);
  if (isAllowed(all)) return all;
  const names = new Set<string>();
  changed(reply, (value, name) => {
    if (change(value, name) !== value) names.add(name);
    return value;
  });
  return [...names].reduce((result, one) => {
    const next = changed(result, (value, name) => (name === one ? change(value, name) : value));
    return isAllowed(next) ? next : result;
  }, reply);
}

const time = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}/;

function withoutOwnNotices(reply: unknown): unknown {
  if (!isRecord(reply) || !Array.isArray(reply.notifications)) return reply;
  const all = reply.notifications as PlainRecord[];
  const notifications = all.filter(({ type }) => !ownNotices.has(type));
  const unread = all.filter(({ type, is_read }) => ownNotices.has(type) && !is_read).length;
  return { ...reply, notifications, unread_count: Number(reply.unread_count) - unread };
}

/** Where portraits come as ids of assets here, they come as addresses. */
function withAddresses(value: unknown, member: string, addressOf: AddressOf): unknown {
  if (Array.isArray(value)) return value.map((item) => withAddresses(item, member, addressOf));
  if (!isRecord(value)) return value;
  const { avatar_asset_id: id, ...rest } = value;
  const address = typeof id === 'string' && { [member]: addressOf(id) };
  return Object.fromEntries(
    Object.entries({ ...rest, ...address }).map(([name, one]) => [
      name,
      withAddresses(one, member, addressOf),
    ]),
  );
}

type AddressOf = (assetId: string) => string | undefined;

/** The reply to a procedure in its smallest form. */
export function spared(
  procedure: Pick<Procedure, 'name' | 'check'>,
  reply: unknown,
  addressOf: AddressOf,
): unknown {
  const { name, check } = procedure;
  const nulls = nullsOf(name);
  const withoutNull: Change = (value, member) =>
    value === null && !nulls.has(member) ? undefined : value;
  const withoutFalse: Change = (value) =>
    value === false && leavesOutFalse(name) ? undefined : value;
  const zoned = zonedIn(name);
  const withoutZone: Change = (value, member) =>
    typeof value === 'string' && time.test(value) && !zoned.has(member)
      ? value.replace(/Z$/, '')
      : value;
  let result = withoutOwnNotices(reply);
  for (const change of [withoutNull, withoutFalse, withoutZone]) {
    result = whereAllowed(result, check, change);
  }
  const absent = absentFrom(name);
  // The rule is not asked here: a client that needs these would fail with the hosted backend.
  result = changed(result, (value, member) => {
    if (absent.has(member)) return undefined;
    return typeof value === 'number' && exactNumbers.has(member) ? String(value) : value;
  });
  const portrait = portraitMember(name);
  return portrait ? withAddresses(result, portrait, addressOf) : result;
}

/** A hint says that something changed and, where several things use its channel, what kind. */
function sparedFrame(frame: string): string {
  const parts = parseJson(frame);
  if (!Array.isArray(parts) || parts[3] !== 'broadcast') return frame;
  const { changed: isNews, id, domain, is_typing } = parts[4].payload;
  const message = { ...parts[4], payload: { changed: isNews, id, domain, is_typing } };
  return JSON.stringify([...parts.slice(0, 4), message]);
}

/** What a client sends back as it came, this backend takes only with the zone. */
const withZone: Change = (value) =>
  typeof value === 'string' && value.length === 23 && time.test(value) ? `${value}Z` : value;

/** The backend as browsers meet it in the sparing mode. */
export function sparing(backend: Backend): Backend {
  const { procedures, functions, realtime } = backend;
  const lines = new WeakMap<object, Parameters<typeof realtime.receive>[0]>();

  function addressIn(origin: string): AddressOf {
    return (id) =>
      backend.command(({ media }) => media.steadyAddress(id, 300) ?? undefined, origin);
  }

  return {
    ...backend,
    async handle(request) {
      const { pathname, origin } = new URL(request.url);
      const [, name = ''] = /^\/(?:rest\/v1\/rpc|functions\/v1)\/(.+)$/.exec(pathname) ?? [];
      const called = procedures.get(name) ?? functions.get(name);
      if (!called) return backend.handle(request);
      const isJson = request.headers.get('content-type')?.includes('json');
      const sent = isJson ? changed(await request.json(), withZone) : null;
      const body = JSON.stringify(sent);
      const response = await backend.handle(
        sent ? new Request(request, { method: 'POST', body }) : request,
      );
      if (!response?.ok) return response;
      const said: unknown = await response.json();
      // A profile's visitor gets closed records, of which nothing may be missing.
      const isClosed = isRecord(said) && 'profile_scope' in said;
      const reply = isClosed ? said : spared(called, said, addressIn(origin));
      return new Response(JSON.stringify(reply), response);
    },
    realtime: {
      ...realtime,
      receive(line, frame) {
        const bare = lines.get(line) ?? {
          ...line,
          send: (text: string) => line.send(sparedFrame(text)),
        };
        lines.set(line, bare);
        realtime.receive(bare, frame);
      },
      close: (line) => realtime.close(lines.get(line) ?? line),
    },
  };
}
