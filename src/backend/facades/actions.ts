import { exposeCapabilities } from '../boundaries.ts';

type Manage<R> = (...args: never[]) => R;

/**
 * An operation that is told by `action` what to do, as one operation for each action. Only the
 * command is passed on, and an `action` of its own never counts.
 */
function actionsOf<R, const N extends string>(
  manage: Manage<R>,
  actions: Readonly<Record<N, string>>,
): Readonly<Record<N, (command: object) => R>> {
  const send = manage as (command: object) => R;
  const entries = Object.entries<string>(actions).map(([name, action]) => [
    name,
    (command: object) => send({ ...command, action }),
  ]);
  return Object.freeze(Object.fromEntries(entries)) as Record<N, (command: object) => R>;
}

export const createOwnedJobsFacade = <R>(jobs: { manage: Manage<R> }) =>
  actionsOf(jobs.manage, {
    listOwned: 'list',
    getOwned: 'get',
    close: 'close',
    confirmActive: 'confirm_active',
  });

export const createDigestFacade = <R>(digest: { manageUserDigest: Manage<R> }) =>
  actionsOf(digest.manageUserDigest, {
    getDigest: 'get',
    generateDigest: 'generate',
    markDigestOpened: 'mark_opened',
  });

export const createSpotifyOAuthFacade = <R>(account: { manageSpotifyAccount: Manage<R> }) =>
  actionsOf(account.manageSpotifyAccount, {
    getStatus: 'status',
    beginAuthorization: 'begin',
    cancelAuthorization: 'cancel',
    disconnect: 'disconnect',
  });

export const createSpotifySettingsFacade = <R>(settings: { manageSpotifySettings: Manage<R> }) =>
  actionsOf(settings.manageSpotifySettings, {
    getSettings: 'get',
    setVisibility: 'set_visibility',
  });

/** `matchAction` takes the command as it is: what to do with a match is the caller's choice. */
export const createMatchFacade = <F extends Manage<unknown>>(matches: { instantMatches: F }) =>
  Object.freeze({
    ...actionsOf(matches.instantMatches as Manage<ReturnType<F>>, { instantMatches: 'list' }),
    matchAction: matches.instantMatches,
  });

/** The agenda with its link to an outside calendar, whose four directions are one operation. */
export function createAgendaServiceFacade<A extends object, R>(
  agenda: A & { syncGoogleCalendar: Manage<R> },
) {
  return Object.freeze({
    ...exposeCapabilities(
      agenda,
      'agenda.persistence',
      'agenda.realtime',
      'agenda.google_calendar',
    ),
    ...actionsOf(agenda.syncGoogleCalendar, {
      checkGoogleCalendar: 'check',
      syncGoogleCalendar: 'sync',
      importGoogleCalendar: 'import',
      exportGoogleCalendar: 'export',
    }),
  });
}

const publicJobMembers = [
  'context_type',
  'context_id',
  'expected_account_id',
  'opportunity_scope',
  'job_id',
];

/** `findPublic` asks for one job and nothing else of what its caller may know. */
export function createDiscoveryFacade<F extends Manage<unknown>>(jobs: { explore: F }) {
  const explore: Manage<unknown> = jobs.explore;
  const send = explore as (command: object) => ReturnType<F>;
  return Object.freeze({
    explore: jobs.explore,
    findPublic(command: object) {
      const members = command as Record<string, unknown>;
      return send(Object.fromEntries(publicJobMembers.map((name) => [name, members[name]])));
    },
  });
}

/** The tax data of a worker; these calls also carry the caller's own guard. */
export function createTaxProfileFacade<R>(tax: { manage: Manage<R> }) {
  const manage = tax.manage as (command: object, options?: object) => R;
  const act = (action: string) => (command: object, options?: object) =>
    manage({ ...command, action }, options);
  return Object.freeze({ get: act('get'), save: act('save'), remove: act('delete') });
}
