/*
 * Ties each type of notice to the thing it opens, in two steps: `noticeThings` gives the name of a
 * thing, and `things` gives its label, its address and the entity the notice must refer to. A
 * `post_comment`, for instance, leads to `post` and so to `/Post?id=` with the id of the post.
 * Several types can share one thing, so an address is written once.
 */
import { profilePath, settingsPath } from './paths.ts';

interface Thing {
  /** As the backend calls it. Without one the notice speaks of a page, and names nothing on it. */
  entity?: string;
  label: string;
  path(id: string): string;
}

/**
 * `satisfies` checks each entry against `Thing` yet keeps the literal keys, from which `ThingName`
 * is derived.
 */
const things = {
  post: { entity: 'post', label: 'Apri post', path: (id) => `/Post?id=${id}` },
  application: {
    entity: 'job_application',
    label: 'Apri candidatura',
    path: (id) => `/Candidature?application_id=${id}`,
  },
  ownJob: { entity: 'job_request', label: 'Apri annuncio', path: (id) => `/Annunci?job_id=${id}` },
  flashJob: {
    entity: 'job_request',
    label: 'Apri annuncio',
    // The entity is `job_request`, as for `ownJob`, so the entity alone does not settle the
    // address; the type of the notice does. `flash_nearby` comes here, `job_expiring` goes to
    // `/Annunci`.
    path: (id) => `/Esplora?flash_id=${id}`,
  },
  savedSearch: {
    entity: 'saved_search',
    label: 'Apri ricerca',
    path: (id) => `/Esplora?search_id=${id}`,
  },
  conversation: {
    entity: 'conversation',
    label: 'Apri conversazione',
    // The messages page reads exactly this parameter in `conversationRoute.ts`; under another name
    // the conversation would not be found.
    path: (id) => `/Messaggi?conversationId=${id}`,
  },
  agreement: {
    entity: 'work_agreement',
    label: 'Apri accordo',
    path: (id) => `/Accordi?agreement_id=${id}`,
  },
  reference: {
    entity: 'professional_reference',
    label: 'Apri referenza',
    path: (id) => `/ReferenzeProfessionali?reference_id=${id}`,
  },
  endorsement: {
    entity: 'skill_endorsement',
    label: 'Apri conferma',
    // The page opens its list of endorsements as a whole, so the id is not used, though the notice
    // still names an entity.
    path: () => '/ProfiloLavoratore?manage=endorsements',
  },
  companyRequest: {
    entity: 'company_inbound_request',
    label: 'Apri richiesta',
    path: () => '/GestioneAzienda?manage=inbound',
  },
  company: {
    entity: 'company',
    label: 'Apri azienda',
    // `profilePath` may return null by its type; the assertion relies on its giving an address for
    // a company with an id.
    path: (id) => profilePath({ context_type: 'company', context_id: id })!,
  },
  verification: { label: 'Apri verifica', path: () => '/GestioneAzienda?manage=verification' },
  ownership: { label: 'Apri le mie aziende', path: () => settingsPath('company') },
  digest: { label: 'Apri riepilogo', path: () => settingsPath('notifications') },
  agenda: { label: 'Apri agenda', path: () => '/DisponibilitaLavoratore' },
  matches: { label: 'Apri match', path: () => '/SmartMatches' },
} as const satisfies Record<string, Thing>;
/**
 * Renaming or removing a thing makes the compiler reject each notice type that still names it.
 */
export type ThingName = keyof typeof things;

/**
 * Widens the literal entry to `Thing`, so that `entity` can be read on things that have none.
 */
export const thingNamed = (name: ThingName): Thing => things[name];

/**
 * What a notice of each type opens. Null: it says all there is, or what it speaks of is gone. Those of
 * connections, signals and practical tests have rules of their own in `notificationLinks.ts`.
 */
export const noticeThings = {
  post_like: 'post',
  post_repost: 'post',
  post_comment: 'post',
  comment_reply: 'post',
  post_mention: 'post',
  comment_removed: 'post',
  application_status: 'application',
  agreement_update: 'agreement',
  flash_expiring: 'ownJob',
  job_expiring: 'ownJob',
  flash_interaction: 'ownJob',
  flash_nearby: 'flashJob',
  saved_search_alert: 'savedSearch',
  job_match: 'matches',
  new_message: 'conversation',
  professional_reference: 'reference',
  endorsement: 'endorsement',
  company_inbound_request: 'companyRequest',
  company_verification: 'verification',
  company_ownership: 'ownership',
  company_team: 'company',
  calendar_reminder: 'agenda',
  digest: 'digest',
  system: null,
  new_follower: null,
  connection_cancelled: null,
  connection_removed: null,
} as const satisfies Record<string, ThingName | null>;
