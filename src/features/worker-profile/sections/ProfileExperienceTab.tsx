/*
 * Lays out the experience side of a profile: work experiences, portfolio, a references panel
 * handed in ready made, and the latest reviews. It first settles which cards to show from access,
 * role and content; each of them then draws its content or a prompt to the owner. If no card is
 * shown and no panel was passed, a single message fills the tab. Experiences also carry the skills
 * that the evidence data ties to them.
 */
import { type ReactNode, useMemo } from 'react';
import { JobsIcon, LinkIcon, PortfolioIcon, StarIcon, VerifiedIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import type { ExperienceItem, ReviewsSummary } from '../page/profile.records.ts';
import {
  type EvidencedSkill,
  experienceEvidenceMap,
  experienceSourceRef,
} from './evidence.records.ts';
import {
  Caption,
  PlaceAndPeriod,
  ProfileSectionCard,
  SectionEditButton,
  SectionEmptyState,
  SectionRows,
} from './kit.tsx';
import { type ImageReader, Portfolio } from './Portfolio.tsx';
import type { ProfileCvSectionsProps } from './ProfileCvSections.tsx';
import { type EditableSection, itemPeriod, newestFirst, sectionShown } from './sections.records.ts';

/**
 * These props are picked from those of the CV sections, so a change of type there reaches this tab
 * as well.
 */
type Shared =
  | 'profile'
  | 'sections'
  | 'sectionAccess'
  | 'isOwner'
  | 'evidenceQuery'
  | 'onEditSection'
  | 'renderDocuments';

export interface ProfileExperienceTabProps extends Pick<ProfileCvSectionsProps, Shared> {
  reviewsSummary?: ReviewsSummary | null;
  /**
   * When left out, the portfolio gets an empty set of options, and its pictures are looked up from
   * each item's own asset id and URL.
   */
  imageReader?: ImageReader;
  /** The references panel, which the page makes since it needs the page's services. */
  referencesContent?: ReactNode;
  /** False while the page is hidden: an open preview waits for its return. */
  presentationActive?: boolean;
}

export function ProfileExperienceTab(props: ProfileExperienceTabProps) {
  const { sections, sectionAccess, isOwner, reviewsSummary, onEditSection } = props;
  // Missing data and an empty list are treated alike from here on: both have length 0, and
  // sectionShown decides whether that still gives a card.
  const experiences = sections?.work_experiences ?? [];
  const portfolio = sections?.portfolio ?? [];
  const reviews = reviewsSummary?.latest ?? [];
  // Reviews need a summary besides access: without one there is no card, even for an owner, so the
  // prompt about having no reviews does not appear while nothing is known. The entry may then be
  // null or undefined, which is enough because these values are only tested for truth.
  const shown = {
    experiences: sectionShown(sectionAccess, 'work_experiences', isOwner, experiences.length > 0),
    portfolio: sectionShown(sectionAccess, 'portfolio', isOwner, portfolio.length > 0),
    reviews: reviewsSummary && sectionShown(sectionAccess, 'reviews', isOwner, reviews.length > 0),
  };
  // For a visitor this does not give a button. The names differ for the portfolio: access is asked
  // for "portfolio", while the edit is sent as "portfolio_items".
  const edit = (section: EditableSection) =>
    isOwner && <SectionEditButton onClick={onEditSection && (() => onEditSection(section))} />;
  // The text speaks to the owner, so isOwner is fixed; it is used where a card is shown although
  // its list is empty.
  const hint = (text: string) => <SectionEmptyState isOwner ownerText={text} />;

  // A references panel is judged by being passed, not by what it draws: an element is truthy even
  // if it renders nothing, so its presence keeps the general message away. For the portfolio,
  // presentationActive counts as true unless it is exactly false, so a caller that leaves it out
  // still gets previews.
  return (
    <div className="flex flex-col gap-3">
      {!Object.values(shown).some(Boolean) && !props.referencesContent && (
        <SectionEmptyState visitorText="Nessun contenuto da mostrare in questa sezione." />
      )}
      {shown.experiences && (
        <ProfileSectionCard
          icon={JobsIcon}
          title="Esperienze"
          text="Ruoli, collaborazioni e risultati"
          action={edit('work_experiences')}
        >
          {experiences.length > 0 ? (
            <Experiences items={experiences} skills={props.evidenceQuery?.data?.skills} />
          ) : (
            hint('Aggiungi le esperienze più significative.')
          )}
        </ProfileSectionCard>
      )}
      {shown.portfolio && (
        <ProfileSectionCard
          icon={PortfolioIcon}
          title="Portfolio"
          text="Progetti e lavori selezionati"
          action={edit('portfolio_items')}
        >
          {portfolio.length > 0 ? (
            <Portfolio
              profileId={props.profile.id}
              items={portfolio}
              imageReader={props.imageReader ?? {}}
              renderDocuments={props.renderDocuments}
              presentationActive={props.presentationActive !== false}
            />
          ) : (
            hint('Aggiungi progetti, immagini o documenti al portfolio.')
          )}
        </ProfileSectionCard>
      )}
      {props.referencesContent}
      {shown.reviews && (
        <ProfileSectionCard
          icon={StarIcon}
          title="Recensioni"
          text="Valutazioni da accordi completati e verificati"
        >
          {reviews.length > 0 ? (
            <LatestReviews reviews={reviews} />
          ) : (
            hint('Non hai ancora ricevuto recensioni pubbliche.')
          )}
        </ProfileSectionCard>
      )}
    </div>
  );
}

/**
 * The keys are the values of verification_status, and the entry found is spread onto the chip, so
 * a new status needs a look here. as const keeps the tones as literal types.
 */
const skillLooks = {
  verified: { tone: 'green', icon: VerifiedIcon },
  linked: { tone: 'sky', icon: LinkIcon },
} as const;

function Experiences(props: {
  items: readonly ExperienceItem[];
  skills: readonly EvidencedSkill[] | undefined;
}) {
  // The map is built once for the whole list and again only when the skills array is a different
  // one, not for each experience.
  const documented = useMemo(() => experienceEvidenceMap(props.skills), [props.skills]);
  return (
    <SectionRows>
      {newestFirst(props.items).map((item) => {
        // The reference is made from the place in the list as given, not from the sorted place. If
        // the list holds a 2019 job and then a 2023 one, the 2023 job is drawn first but keeps
        // index 1. indexOf compares by identity, so newestFirst has to hand back the same objects;
        // copies would give -1.
        const index = props.items.indexOf(item);
        // An experience with no entry in the map gives undefined, and the block of documented
        // skills is left out.
        const skills = documented.get(experienceSourceRef(item, index) ?? '');
        return (
          <li key={item.id ?? index} className="flex flex-col gap-2">
            <div className="flex flex-col gap-0.5">
              <h3 className="font-semibold">{item.title}</h3>
              <p>{item.company}</p>
              <PlaceAndPeriod place={item.location} period={itemPeriod(item)} />
            </div>
            {item.description && <p className="whitespace-pre-line">{item.description}</p>}
            {skills && (
              <div>
                <Caption>Competenze documentate da questa esperienza</Caption>
                <p className="mt-1.5 flex flex-wrap gap-1.5">
                  {skills.map(({ skill_name, verification_status }) => (
                    <Chip key={skill_name} {...skillLooks[verification_status]}>
                      {skill_name}
                    </Chip>
                  ))}
                </p>
              </div>
            )}
          </li>
        );
      })}
    </SectionRows>
  );
}

/**
 * Reviews are drawn in the order given, each with one star and the number beside it. The hidden
 * words complete the rating for screen readers: a 4 is read as "4 su 5".
 */
function LatestReviews({ reviews }: { reviews: NonNullable<ReviewsSummary['latest']> }) {
  return (
    <SectionRows>
      {reviews.map(({ id, reviewer_name, rating, review_text }, index) => (
        <li key={id ?? index}>
          <p className="flex items-center gap-1 font-semibold">
            <span className="mr-2 grow truncate">{reviewer_name}</span>
            <StarIcon className="size-4 shrink-0 fill-current text-accent" />
            <span className="shrink-0">{rating}</span>
            <span className="sr-only">su 5</span>
          </p>
          {review_text && <p className="mt-1 whitespace-pre-line">{review_text}</p>}
        </li>
      ))}
    </SectionRows>
  );
}
