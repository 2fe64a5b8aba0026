/*
 * Sorts inbox items into categories and ranks both by urgency. An ordered table of patterns turns
 * an item's entity and type into a category id, and the category's entry supplies the label, the
 * weight and the summary line. Priority adds that weight to points for needed action, importance
 * and being unread. The category summary then takes the highest priority among its items, so one
 * urgent item can lift a whole category.
 */
import { type InboxItem, notificationTarget } from '#core/routing/notificationLinks.ts';

const professional = 'Aggiornamento professionale';
const interaction = 'Interazione con un tuo contenuto';

/** Their order breaks every tie. */
export const notificationCategories = [
  {
    id: 'radar',
    label: 'Radar',
    weight: 100,
    tint: 'professional',
    line: 'Segnale professionale dal Radar',
  },
  {
    id: 'opportunities',
    label: 'Opportunità',
    weight: 95,
    tint: 'professional',
    line: professional,
  },
  {
    id: 'applications',
    label: 'Candidature',
    weight: 92,
    tint: 'professional',
    line: professional,
  },
  { id: 'flash', label: 'Flash', weight: 90, tint: 'professional', line: professional },
  {
    id: 'connections',
    label: 'Connessioni',
    weight: 82,
    tint: 'network',
    line: 'Aggiornamento della tua rete',
  },
  { id: 'chat', label: 'Chat', weight: 78, tint: 'chat', line: 'Nuova comunicazione' },
  {
    id: 'profile',
    label: 'Profilo',
    weight: 62,
    tint: 'neutral',
    line: 'Aggiornamento del tuo profilo professionale',
  },
  {
    id: 'system',
    label: 'Agenda & sistema',
    weight: 58,
    tint: 'neutral',
    line: 'Aggiornamento Quillorant',
  },
  { id: 'posts', label: 'Post', weight: 30, tint: 'neutral', line: interaction },
  { id: 'reels', label: 'Reel', weight: 25, tint: 'neutral', line: interaction },
  { id: 'stories', label: 'Stories', weight: 20, tint: 'neutral', line: interaction },
] as const;
export type Category = (typeof notificationCategories)[number];
/**
 * `as const` keeps the ids literal, so this is a union of exactly the ids in the table, and a rule
 * that names another id doesn't compile.
 */
export type CategoryId = Category['id'];

/**
 * Just the system category has a label that needs shortening.
 */
export const shortLabel = ({ id, label }: Category) => (id === 'system' ? 'Agenda' : label);

/** The first rule that knows the entity or the type decides. */
const rules: readonly [CategoryId, entity: RegExp | null, type?: RegExp][] = [
  ['radar', /radar|opportunitysignal|^opportunity_signal$/, /^radar_visibility_request$/],
  ['stories', /story/],
  ['reels', /reel/],
  ['posts', /post|comment/],
  ['chat', /message|conversation/, /^new_message$/],
  [
    'connections',
    /connection|follow/,
    /^(?:new_follower|connection_(?:request|accepted|rejected|cancelled|removed))$/,
  ],
  ['applications', /application|^work_agreement$/, /^application_status$/],
  ['flash', /flash/, /^flash_/],
  [
    'opportunities',
    /job_request|^job$/,
    /^(?:job_match|saved_search_alert|company_inbound_request)$/,
  ],
  [
    'profile',
    /^practical_test_result$|endorsement|reference/,
    /^(?:endorsement|professional_reference|profile_view|badge_earned|challenge_completed|level_up)$/,
  ],
  ['profile', null, /^company_(?:verification|ownership|team)$/],
  ['posts', null, /^(?:comment_reply|post_(?:mention|like|comment|repost))$/],
];

/**
 * Rules are tried from the top, each by entity and then by type, so their order is part of the
 * result. ' Reel_Comment ' becomes 'reel_comment' and stops at 'reels', before the 'comment'
 * pattern of 'posts' is reached. A 'new_message' about a 'story' lands in 'stories', because that
 * rule stands above 'chat'.
 */
export function notificationCategory(item: Pick<InboxItem, 'type' | 'entity_type'>): CategoryId {
  // A missing entity becomes an empty string, which no pattern matches, so the type decides.
  const [entity, type] = [item.entity_type, item.type].map((word) =>
    (typeof word === 'string' ? word : '').trim().toLowerCase(),
  );
  // A rule with a null entity pattern can match by type alone. What no rule knows falls to
  // 'system'.
  return (
    rules.find(([, ofEntity, ofType]) => ofEntity?.test(entity!) || ofType?.test(type!))?.[0] ??
    'system'
  );
}

/**
 * The `!` holds because `CategoryId` is derived from the very table that is searched.
 */
export const categoryById = (id: CategoryId) =>
  notificationCategories.find((one) => one.id === id)!;
export const categoryOf = (item: InboxItem) => categoryById(notificationCategory(item));

const actionTypes = ['connection_request', 'agreement_update', 'flash_expiring', 'job_expiring'];
/**
 * Contains every action type, so an item that needs action also earns the points for importance.
 */
const importantTypes = [...actionTypes, 'application_status', 'job_match', 'calendar_reminder'];

/** Whoever is asked to act looks for the way: what opens nothing only informs. */
export const notificationNeedsAction = (item: InboxItem) =>
  actionTypes.includes(item.type) && notificationTarget(item) !== null;

/**
 * Unlike the need for action, importance ignores whether the item opens anything.
 */
export const isImportantNotification = ({ type }: InboxItem) => importantTypes.includes(type);

/**
 * An unread connection request that opens something gets 1000 + 300 + 2 × 82 + 80 = 1544. Without
 * needed action the most possible is 300 + 200 + 80 = 580, so the 1000 can't be outweighed; keep
 * that gap when changing weights. Being unread equals 40 points of weight: an unread post has 140,
 * a read system item 116.
 */
export const notificationPriority = (item: InboxItem) =>
  (notificationNeedsAction(item) ? 1000 : 0) +
  (isImportantNotification(item) ? 300 : 0) +
  2 * categoryOf(item).weight +
  (item.is_read ? 0 : 80);

export const notificationSummaryLine = (item: InboxItem) =>
  notificationNeedsAction(item) ? 'Richiede una tua azione' : categoryOf(item).line;

/** All categories, the most pressing first. An empty one has priority 0, and so comes last. */
export function summarizeNotificationCategories(items: readonly InboxItem[]) {
  // The category of each item is worked out once and looked up by its place in the list.
  const ids = items.map(notificationCategory);
  const rows = notificationCategories.map((category) => {
    // May be empty, and `Math.max` without arguments would give -Infinity; the leading 0 prevents
    // that. The lowest priority of a real item is 40, a read story that is neither important nor
    // asks for action, so 0 marks an empty category.
    const own = items.filter((_item, place) => ids[place] === category.id);
    return {
      ...category,
      total: own.length,
      unread: own.filter(({ is_read }) => !is_read).length,
      actionRequired: own.filter(notificationNeedsAction).length,
      maxPriority: Math.max(0, ...own.map(notificationPriority)),
    };
  });
  // Whatever needs action outranks all that does not by its priority alone.
  return rows.toSorted(
    (a, b) => b.maxPriority - a.maxPriority || b.unread - a.unread || b.total - a.total,
  );
}

/**
 * A Map finds only its own entries, whereas a plain object would also answer to inherited names
 * such as 'constructor'.
 */
const typeLabels = new Map(
  Object.entries({
    opportunity_signal_received: 'Segnali Radar ricevuti',
    opportunity_signal_response: 'Risposte ai segnali',
    radar_visibility_request: 'Richieste di visibilità',
    practical_test_proposed: 'Prove proposte',
    practical_test_response: 'Risposte alle prove',
    practical_test_submitted: 'Prove consegnate',
    practical_test_reviewed: 'Prove valutate',
    connection_request: 'Richieste',
    connection_accepted: 'Accettate',
    connection_rejected: 'Rifiutate',
    connection_cancelled: 'Annullate',
    connection_removed: 'Rimosse',
    new_follower: 'Nuovi contatti',
    new_message: 'Messaggi',
    company_inbound_request: 'Richieste dal profilo',
    company_verification: 'Verifica azienda',
    company_ownership: 'Proprietà azienda',
    company_team: 'Team aziendali',
    application_status: 'Candidature',
    agreement_update: 'Accordi',
    job_match: 'Match',
    saved_search_alert: 'Ricerche salvate',
    flash_nearby: 'Vicino a te',
    flash_expiring: 'In scadenza',
    job_expiring: 'Annunci da confermare',
    flash_interaction: 'Interazioni Flash',
    post_mention: 'Menzioni',
    comment_reply: 'Risposte',
    post_like: 'Mi piace',
    post_comment: 'Commenti',
    post_repost: 'Repost',
    comment_removed: 'Commenti rimossi',
    endorsement: 'Competenze',
    professional_reference: 'Referenze',
    profile_view: 'Visite profilo',
    calendar_reminder: 'Promemoria',
    system: 'Sistema',
    digest: 'Riepiloghi',
  }),
);

/**
 * An unlisted type is shown with its underscores as spaces: 'new_kind' reads 'new kind'. An empty
 * one becomes 'Altro', which is why `||` is used there and not `??`.
 */
export const notificationTypeLabel = (type: string) =>
  typeLabels.get(type) ?? (type.replaceAll('_', ' ') || 'Altro');
