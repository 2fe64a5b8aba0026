/*
 * Draws a worker's or a company's profile from a snapshot kept on the device. The whole article is
 * inert and marked busy, so nothing in it can be pressed or focused. Both kinds take the same
 * path, with `isCompany` choosing the members, counters and tabs. Figures that the snapshot cannot
 * vouch for appear as `missing` instead of zero, and sections without rows leave no trace.
 */
import type { ReactNode } from 'react';
import { ProfileHero } from '../hero/ProfileHero.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { missing } from '#core/display/format.ts';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import type {
  OwnerProfileSnapshot,
  PlainValue,
  ProfileRow,
} from '#storage/snapshots/screens.records.ts';

interface CachedProfileViewProps {
  snapshot: OwnerProfileSnapshot;
  /**
   * The sources to draw, already resolved by the caller. The snapshot itself holds only the ids.
   */
  images: { avatar?: string; cover?: string };
  /**
   * As 'visitor' the view leaves out the owner's chrome, the offers and the two tabs that only
   * owners have.
   */
  presentationMode: 'owner' | 'visitor';
  ownerChrome: ReactNode;
}

/**
 * Null and undefined both come out as undefined, which lets the `??` fallbacks below take over. A
 * zero becomes '0' and is kept.
 */
const text = (value: PlainValue | undefined) => value?.toString();
/** A copy keeps no more rows than this, so it cannot know whether there are more. */
const maxRows = 40;

/** A profile as its owner left it, or nothing while one of its pictures is missing. */
export function CachedProfileView(props: CachedProfileViewProps) {
  const { snapshot, images, presentationMode, ownerChrome } = props;
  const { kind, profile, sections } = snapshot;
  const isCompany = kind === 'company';
  const [avatarId, coverId] = isCompany
    ? [profile.logo_asset_id, profile.cover_asset_id]
    : [profile.profile_image_asset_id, profile.cover_image_asset_id];
  // Only a picture with an id is waited for. A company with a logo id and no cover id needs
  // `images.avatar` alone, and a profile without ids is drawn at once.
  if ((avatarId && !images.avatar) || (coverId && !images.cover)) return null;

  const isOwner = presentationMode === 'owner';
  const jobs = sections.work_experiences?.length;
  // Below the limit the saved rows are the full count: 12 rows show 12, and an empty list shows 0.
  // Exactly 40 rows may be a list that was cut, and an absent section says nothing, so both show
  // `missing`.
  const experiences = jobs !== undefined && jobs < maxRows ? jobs : missing;
  // The order of the keys is the order on screen. 'Esperienze' is the one figure that can be
  // derived from the saved rows.
  const counters = isCompany
    ? { Connessioni: missing, 'Nel radar': missing, Annunci: missing, Reputazione: missing }
    : { Collegamenti: missing, 'Nel radar': missing, Esperienze: experiences, Recensioni: missing };
  const ownTabs = isOwner ? ['Disponibilità', 'Attività'] : [];
  // A company gets 'Profilo' alone, a worker seen by a visitor gets two tabs, and a worker seen as
  // owner gets four. The first is the one marked as selected.
  const tabs = ['Profilo', ...(isCompany ? [] : ['Esperienza', ...ownTabs])];
  return (
    <article
      inert
      aria-busy
      aria-label="Profilo salvato sul dispositivo"
      data-persistent-profile-presentation
    >
      <ProfileHero
        type={kind}
        name={text(isCompany ? profile.name : profile.full_name) ?? 'Quillorant'}
        alias={text(profile.alias)}
        label={text(profile.professional_label)}
        job={isCompany ? undefined : (text(profile.job_title) ?? 'Professionista')}
        about={text(isCompany ? profile.description : profile.bio)}
        counters={Object.entries(counters).map(([label, value]) => ({ label, value }))}
        chrome={isOwner && ownerChrome}
        {...images}
      />
      <div className="mx-auto flex max-w-170 flex-col gap-4 p-4">
        {!isCompany && isOwner && offers.map((offer) => <Offer key={offer.title} {...offer} />)}
        <div role="tablist" aria-label="Sezioni profilo" className="flex border-b border-line">
          {tabs.map((label, at) => (
            <span
              key={label}
              role="tab"
              aria-selected={at === 0}
              className="ql-tab grow py-3 text-center text-xs font-semibold uppercase"
            >
              {label}
            </span>
          ))}
        </div>
        {isCompany && profile.culture_description && (
          <Card as="section" className="flex flex-col gap-2">
            <SectionHeading level={3}>Cultura</SectionHeading>
            <p className="whitespace-pre-line">{profile.culture_description}</p>
          </Card>
        )}
        <Rows title="Competenze" rows={sections.technical_skills} about="category" mark="level" />
        <Rows title="Lingue" rows={sections.languages} mark="level" />
        <Rows title="Formazione" rows={sections.education} about="school" mark="level" />
      </div>
    </article>
  );
}

interface RowsProps {
  title: string;
  rows: readonly ProfileRow[] | undefined;
  /** The members that stand below the name and at its side. */
  about?: string;
  mark: string;
}

/**
 * Sections name their rows by different members, so the first of `name`, `title` and `language`
 * that is present is used. The row as JSON serves as its key, which tells rows apart as long as
 * they differ in some member.
 */
function Rows({ title, rows, about = '', mark }: RowsProps) {
  // Covers an absent section as well as an empty one, so no heading stands over nothing.
  if (!rows?.length) return null;
  return (
    <Card as="section" className="flex flex-col gap-3">
      <SectionHeading level={3}>{title}</SectionHeading>
      {rows.map((row) => (
        <div key={JSON.stringify(row)} className="flex items-center gap-3">
          <div className="min-w-0 grow">
            <p className="truncate font-semibold">{row.name ?? row.title ?? row.language}</p>
            {row[about] && <p className="truncate text-xs text-muted">{row[about]}</p>}
          </div>
          {row[mark] && <Chip>{row[mark]}</Chip>}
        </div>
      ))}
    </Card>
  );
}

/** What a worker offers changes from day to day: the saved page only keeps its place. */
const offers = [
  {
    title: 'Lavori Flash',
    text: 'Quello che posso fare subito',
    labels: ['Attività Flash', 'Tariffa Flash', 'Preavviso Flash', 'Esperienza Flash'],
  },
  {
    title: 'Collaborazioni',
    text: 'Contratti e opportunità professionali',
    labels: ['Rapporto', 'Modalità', 'Disponibilità preferita', 'Retribuzione'],
  },
];

/**
 * The titles, texts and labels repeat those of FlashProfileCard and CollaborationCard, and each
 * value is `missing`. A label changed there has to change here too, or the wording will jump when
 * the live card takes over.
 */
function Offer({ title, text, labels }: (typeof offers)[number]) {
  return (
    <Card as="section" className="flex flex-col gap-3">
      <SectionHeading level={3} text={text}>
        {title}
      </SectionHeading>
      <dl className="grid grid-cols-2 gap-3 sm:grid-cols-4">
        {labels.map((label) => (
          <div key={label}>
            <dt className="text-2xs text-muted uppercase">{label}</dt>
            <dd>{missing}</dd>
          </div>
        ))}
      </dl>
    </Card>
  );
}
