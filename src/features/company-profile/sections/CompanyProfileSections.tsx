/*
 * Builds a company's cards and sets them out in the order of its saved layout. Every card is first
 * worked out as content or as an empty value; only then are the empty and hidden ones dropped and
 * the rest framed. The same code serves visitors and the team: access and hiding bind visitors,
 * while someone who can edit gets a notice with a button where a project, need or culture card
 * would be empty. No state is kept, and changes leave through the callbacks in the props.
 */
import type { ReactNode } from 'react';
import { mailLink, phoneLink } from '#core/routing/writtenLinks.ts';
import { cx } from '#ui/cx.ts';
import {
  CompanyIcon,
  HideIcon,
  MailIcon,
  PeopleIcon,
  PhoneIcon,
  PlaceIcon,
  PortfolioIcon,
  ValueIcon,
} from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import { SectionCard } from '#ui/surfaces/SectionCard.tsx';
import type {
  CompanySectionKey,
  PublicCompany,
  PublicNeed,
  PublicProject,
} from '../page/projection.records.ts';
import {
  CompanyCardFrame,
  CompanyEmptyNotice,
  CompanyNeedsOwnerNotice,
} from './CompanyCardPieces.tsx';
import { CompanyNeedsCarousel, CompanyProjectsCarousel } from './CompanyCarousels.tsx';
import { CompanySocialLinksCard, type SaveLinks } from './CompanySocialLinksCard.tsx';
import { type InterestRuntime, projectsAnchor } from './items.records.ts';
import { type CompanyCardKey, resolveCompanyCardLayout } from './layout.records.ts';
import { hasCompanySocialLinks } from './socialLinks.records.ts';

export interface CompanySectionsProps {
  company: Partial<PublicCompany>;
  publicData?: { projects: readonly PublicProject[]; needs: readonly PublicNeed[] };
  /** Only `false` closes a section. */
  sectionAccess?: Partial<Record<CompanySectionKey, boolean>>;
  /**
   * Either this or `canEditProfile` lifts the limits of access and hiding. Only `canEditProfile`
   * brings the notices for empty cards and the editing of links.
   */
  isOwner?: boolean;
  canEditProfile?: boolean;
  realityContent?: ReactNode;
  /** In the place of these two cards; null for none. */
  collectionContent?: { projects?: ReactNode; needs?: ReactNode };
  agendaContent?: ReactNode;
  /**
   * Left out, the project and need cards simply have no interest button.
   */
  interestRuntime?: InterestRuntime;
  onManagement?: () => void;
  onManageCulture?: () => void;
  /** For a page that leaves these two cards as they are. Ours give `collectionContent`. */
  onManageProjects?: () => void;
  onManageNeeds?: () => void;
  onSaveCompany?: SaveLinks;
  isSaving?: boolean;
  contactDescription?: string;
  /** Says so when there is no card to show. */
  publicView?: boolean;
  isOwnPreview?: boolean;
}

/**
 * Cards and sharing settings use different names for the same section. `NothingShared` also walks
 * these values, so a new entry affects what it says.
 */
const sectionOf = {
  reality: 'reality_card',
  culture: 'culture',
  projects: 'projects',
  needs: 'needs',
  contact: 'contact_info',
  social: 'social_links',
} as const;

/** A company's cards in its own layout: for visitors, for its team and on the saved page. */
export function CompanyProfileSections(props: CompanySectionsProps) {
  const { company, sectionAccess = {}, collectionContent, isOwner, canEditProfile } = props;
  const layout = resolveCompanyCardLayout(company.profile_layout);
  const inspect = Boolean(isOwner || canEditProfile);
  // A setting that is missing counts as open here: `{}` shows the contacts, `{ contact_info: false
  // }` hides them from visitors.
  const allows = (key: CompanyCardKey) => inspect || sectionAccess[sectionOf[key]] !== false;
  // The card functions are called and not rendered as components, because the filter below needs
  // their null. An element is truthy even if its component draws nothing, and would leave an empty
  // frame. The links card is a component, so its test for content stands in front of it. `reality`
  // skips the access test: whoever passes `realityContent` decides that.
  const cards: Record<CompanyCardKey, ReactNode> = {
    reality: props.realityContent,
    culture: allows('culture') && cultureCard(props, layout.variants.culture === 'compact'),
    projects: allows('projects') && projectsCard(props),
    needs: allows('needs') && needsCard(props),
    contact: allows('contact') && contactCard(props),
    social: allows('social') && (canEditProfile || hasCompanySocialLinks(company)) && (
      <CompanySocialLinksCard
        company={company}
        canEdit={canEditProfile === true}
        onSave={props.onSaveCompany}
        isSaving={props.isSaving}
      />
    ),
  };
  // Runs after the cards are made, so the given content wins even over a closed section. Undefined
  // keeps our own card and null removes it: `{ projects: null }` drops the projects and leaves the
  // needs alone.
  for (const key of ['projects', 'needs'] as const) {
    if (collectionContent?.[key] !== undefined) cards[key] = collectionContent[key];
  }
  // Order comes from the layout, and a key that it lacks is not shown. Hidden cards are taken out
  // here, before the count, so that a visitor for whom all cards are hidden still reaches
  // `NothingShared`.
  const visible = layout.order.filter((key) => cards[key] && (inspect || !layout.hidden.has(key)));
  return (
    <div className="flex flex-col gap-3">
      {props.agendaContent}
      {visible.map((key) => (
        <CompanyCardFrame key={key} cardKey={key} layout={layout} inspect={inspect}>
          {cards[key]}
        </CompanyCardFrame>
      ))}
      {props.publicView && visible.length === 0 && <NothingShared {...props} />}
    </div>
  );
}

function cultureCard(
  { company, canEditProfile, ...props }: CompanySectionsProps,
  isCompact: boolean,
) {
  // Blank text counts as none: a culture of two spaces with the description 'Bottega' shows
  // 'Bottega'. With both blank, an editor gets the notice and others no card.
  const text = company.culture_description?.trim() || company.description?.trim();
  if (!text && !canEditProfile) return null;
  return (
    <SectionCard icon={ValueIcon} eyebrow="Cultura" title="Dentro l'azienda">
      {text ? (
        <p className={cx('wrap-anywhere', isCompact ? 'line-clamp-4' : 'whitespace-pre-line')}>
          {text}
        </p>
      ) : (
        <CompanyEmptyNotice
          text="Non hai ancora raccontato la cultura della tua azienda."
          canManage
          label="Aggiungi cultura"
          onManage={props.onManageCulture ?? props.onManagement}
        />
      )}
    </SectionCard>
  );
}

/**
 * With no projects, only an editor gets the card, which is why the notice below can set
 * `canManage` without a test. Its button falls back to the general `onManagement` when the page
 * gives no action for projects.
 */
function projectsCard({ publicData, canEditProfile, ...props }: CompanySectionsProps) {
  const items = publicData?.projects ?? [];
  if (items.length === 0 && !canEditProfile) return null;
  return (
    <SectionCard
      id={projectsAnchor}
      className="ql-company-anchor"
      icon={PortfolioIcon}
      title="Cosa stiamo costruendo"
      text="Iniziative, lavori e direzioni in corso."
    >
      {items.length > 0 ? (
        <CompanyProjectsCarousel items={items} {...props.interestRuntime} />
      ) : (
        <CompanyEmptyNotice
          text="Nessun progetto pubblico al momento."
          canManage
          label="Gestisci progetti"
          onManage={props.onManageProjects ?? props.onManagement}
        />
      )}
    </SectionCard>
  );
}

/**
 * `isOwner` is set outright on the notice because an empty list gets that far only for someone who
 * can edit. The `isOwner` of the props plays no part, so an owner without editing rights sees no
 * empty card.
 */
function needsCard({ publicData, canEditProfile, ...props }: CompanySectionsProps) {
  const items = publicData?.needs ?? [];
  if (items.length === 0 && !canEditProfile) return null;
  return (
    <SectionCard
      icon={PeopleIcon}
      title="Chi stiamo cercando"
      text="Figure, competenze e capacità aperte."
    >
      {items.length > 0 ? (
        <CompanyNeedsCarousel items={items} {...props.interestRuntime} />
      ) : (
        <CompanyNeedsOwnerNotice isOwner onManage={props.onManageNeeds ?? props.onManagement} />
      )}
    </SectionCard>
  );
}

function contactCard({
  company: { contact_info, city },
  contactDescription,
}: CompanySectionsProps) {
  const { email, phone } = contact_info ?? {};
  // Links are made before the empty lines are dropped, so both helpers also run when there is no
  // address or number. A line without a link is shown as plain text and uses that text as its key,
  // as the city does.
  const lines = [
    { Sign: MailIcon, text: email, href: mailLink(email ?? '') },
    { Sign: PhoneIcon, text: phone, href: phoneLink(phone) },
    { Sign: PlaceIcon, text: city, href: null },
  ].filter(({ text }) => text);
  // Unlike the cards above, this one has no notice for editors. A city alone is enough to show it.
  if (lines.length === 0) return null;
  return (
    <SectionCard
      icon={MailIcon}
      title="Contatti"
      text={contactDescription ?? "Canali che l'azienda ha scelto di rendere visibili."}
    >
      <ul className="-my-2 divide-y divide-line">
        {lines.map(({ Sign, text, href }) => (
          <li key={href ?? text} className="flex min-h-11 items-center gap-3">
            <Sign className="mx-2.5 shrink-0 text-muted" />
            {href ? (
              <a href={href} className="truncate py-3 font-semibold text-accent">
                {text}
              </a>
            ) : (
              text
            )}
          </li>
        ))}
      </ul>
    </SectionCard>
  );
}

function NothingShared({ sectionAccess = {}, isOwnPreview }: CompanySectionsProps) {
  // Here only an explicit `true` counts as shared, whereas `allows` takes a missing setting as
  // open. So with no cards, `{}` reads as reserved, while `{ culture: true }` without any text
  // reads as nothing published yet.
  const isReserved = !Object.values(sectionOf).some((key) => sectionAccess[key] === true);
  const [icon, title, text] = isReserved
    ? [
        HideIcon,
        'Informazioni riservate',
        'Le informazioni aggiuntive dell’azienda non sono visibili in questa vista.',
      ]
    : [
        CompanyIcon,
        'Nessuna informazione pubblicata',
        'Le informazioni condivise dall’azienda appariranno qui.',
      ];
  return (
    <Card as="section" flush aria-label={title}>
      <Empty {...{ icon, title, text }} />
      {isOwnPreview && (
        <Note className="mx-4 mb-4">
          Questa anteprima mostra solo le informazioni visibili agli altri. Puoi scegliere quali
          sezioni condividere da <strong>Pubblicazione</strong>, nel tuo profilo aziendale.
        </Note>
      )}
    </Card>
  );
}
