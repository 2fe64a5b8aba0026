/*
 * Names the archive's data sets and checks the catalogue summary that the server returns about
 * them. The table of sources is the root: its keys give the type, the data set names accepted in a
 * reply and the members of the groups on screen. A reply to getStatus has to fit
 * cnelCatalogStatus, which covers both the shape and the agreement of the counts with each other.
 * Code that shows the figures can thus rely on them adding up.
 */
import { call, type Operations } from '#backend/call.records.ts';
import { account } from '#backend/commandParts.records.ts';
import { rpc } from '#backend/operation.records.ts';
import {
  also,
  type Checked,
  count,
  distinct,
  exact,
  nullable,
  oneOf,
  text,
  trimmed,
  wholeList,
} from '#core/data/exact.ts';

/** The data sets of the labour council's archive, and what its open data call each. */
export const cnelArchiveSources = {
  national_current: {
    label: 'Contratti collettivi nazionali · archivio corrente',
    type: 'ARCHIVIO_CORRENTE',
  },
  national_historical: {
    label: 'Contratti collettivi nazionali · archivio storico',
    type: 'ARCHIVIO_STORICO',
  },
  public_integrative_national_current: {
    label: 'Integrativi settore pubblico nazionali · dal 01/10/2015',
    type: 'ARAN_DECENTRATI_PUBBLICO_NAZIONALE',
  },
  public_integrative_decentralized_current: {
    label: 'Integrativi settore pubblico decentrati · dal 01/10/2015',
    type: 'ARAN_DECENTRATI_PUBBLICO',
  },
  public_integrative_national_historical: {
    label: 'Integrativi settore pubblico nazionali · fino al 30/09/2015',
    type: 'PRE_ARAN_DECENTRATI_PUBBLICO_NAZIONALE',
  },
  public_integrative_decentralized_historical: {
    label: 'Integrativi settore pubblico decentrati · fino al 30/09/2015',
    type: 'PRE_ARAN_DECENTRATI_PUBBLICO',
  },
  government_social_partners: {
    label: 'Accordi Governo · Parti Sociali',
    type: 'ACCORDI_GOVERNO_PARTI_SOCIALI',
  },
  framework: { label: 'Contratti quadro', type: 'CONTRATTI_QUADRO' },
  interconfederal: { label: 'Accordi interconfederali', type: 'ACCORDI_INTERCONFEDERALI' },
  solidarity: { label: 'Contratti di solidarietà', type: 'CONTRATTI_SOLIDARIETA' },
} as const;
export type CnelSourceKey = keyof typeof cnelArchiveSources;
/**
 * Object.keys is typed as plain strings. The cast holds because the object is a literal declared
 * here, with no keys added later.
 */
export const cnelSourceKeys = Object.keys(cnelArchiveSources) as CnelSourceKey[];

/** The only one from which a company may choose its principal agreement. */
export const primarySource: CnelSourceKey = 'national_current';

interface SourceGroup {
  title: string;
  description: string;
  sources: readonly CnelSourceKey[];
}

/**
 * The groups place each of the ten sources once. The type refuses a misspelt key but not a
 * forgotten one, so a new source has to be added to a group by hand.
 */
export const cnelSourceGroups: readonly SourceGroup[] = [
  {
    title: 'Contratti collettivi nazionali',
    description: "Il catalogo da cui l'azienda può scegliere il proprio CCNL principale veritiero.",
    sources: ['national_current', 'national_historical'],
  },
  {
    title: 'Settore pubblico e contrattazione integrativa',
    description:
      'Contratti quadro e secondo livello pubblico, nazionali e decentrati, correnti e storici.',
    sources: [
      'framework',
      'public_integrative_national_current',
      'public_integrative_decentralized_current',
      'public_integrative_national_historical',
      'public_integrative_decentralized_historical',
    ],
  },
  {
    title: 'Altri accordi collettivi',
    description:
      'Accordi interconfederali, Governo-Parti Sociali e contratti di solidarietà, separati dal CCNL principale.',
    sources: ['government_social_partners', 'interconfederal', 'solidarity'],
  },
];

/**
 * The pattern asks for a time with a zone, as in "T10:00Z" or "T10:00+02:00". A bare "T10:00" is
 * refused, since it would be read in the local time of each browser. Date.parse then turns away
 * text that has the right ending but is no date.
 */
const moment = also(
  text(1, undefined, /T.*(?:Z|[+-]\d\d:\d\d)$/),
  (value) => !Number.isNaN(Date.parse(value)),
);
/**
 * No single count may exceed the total: with a total of 5, a count of 6 fails. The total is
 * compared with itself too, which does no harm.
 */
const isWithinTotal = (counts: { total: number }) =>
  Object.values(counts).every((some) => some <= counts.total);

/**
 * These counts overlap, as one agreement can be current, effective and official at once. They are
 * therefore each held to the total and not expected to sum to it.
 */
const agreements = exact({
  total: count,
  current: count,
  effective: count,
  future: count,
  expired: count,
  primary_selectable: count,
  primary_effective: count,
  official: count,
  pending_review: count,
  economic_complete: count,
});
const levels = exact({
  total: count,
  verified: count,
  usable: count,
  pending_review: count,
  superseded: count,
});
/**
 * Beyond the ten archive sources an entry may be manual_verified or unclassified. That makes
 * twelve names, the number given to wholeList below, so a new source must raise it as well.
 */
const dataset = exact({
  dataset: oneOf(...cnelSourceKeys, 'manual_verified', 'unclassified'),
  total: count,
  latest_source_updated_at: nullable(moment),
});

/**
 * The last rule ties the parts together: entries of 4 and 6 need an agreement total of 10. An
 * empty list sums to 0 and so fits just an empty catalogue. Each data set may appear once, or its
 * agreements would be counted twice.
 */
export const cnelCatalogStatus = also(
  exact({
    ok: oneOf(true),
    backend: oneOf('supabase'),
    mode: oneOf('native_read_only'),
    generated_at: moment,
    agreements: also(
      agreements,
      (all) => isWithinTotal(all) && all.primary_effective <= all.primary_selectable,
    ),
    levels: also(levels, (all) => isWithinTotal(all) && all.usable <= all.verified),
    source_datasets: distinct(wholeList(dataset, 12), (entry) => entry.dataset),
    source: exact({ latest_source_updated_at: nullable(moment) }),
  }),
  (status) =>
    status.source_datasets.reduce((sum, { total }) => sum + total, 0) === status.agreements.total,
);
export type CnelCatalogStatus = Checked<typeof cnelCatalogStatus>;

/**
 * A source absent from the reply gets an entry with no agreements and no update time, so callers
 * need not handle undefined.
 */
export const entryOf = ({ source_datasets }: CnelCatalogStatus, source: CnelSourceKey) =>
  source_datasets.find((entry) => entry.dataset === source) ?? {
    total: 0,
    latest_source_updated_at: null,
  };

const refusal = 'INVALID_CNEL_ADMIN_REQUEST';

/**
 * The same refusal code serves the call and its account argument. The account id must not be empty
 * but has no upper limit on its length.
 */
export const catalogStatusCalls = {
  getStatus: call<{ expected_account_id: string }>(
    rpc('get_cnel_catalog_admin_status', refusal, [account(refusal, trimmed(1, Infinity))]),
  ).replies(cnelCatalogStatus, 'INVALID_CNEL_STATUS'),
};
export type CnelStatusService = Operations<typeof catalogStatusCalls>;
