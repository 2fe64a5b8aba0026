/*
 * Draws the top of a company's profile: a cover that holds logo, name, facts, the visitor's
 * actions and the description, followed by the owner's overlays and the stories. What can be
 * pressed follows from the rights and handlers in the props, and a missing handler takes its
 * control away. `useCoverUploads` keeps whether the upload buttons are open; the cover's press
 * toggles them, and the cover's controls show either them or the button that edits the brand.
 */
import { Fragment, type ReactNode } from 'react';
import { normalizeWebUrl } from '#core/routing/writtenLinks.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Pressable } from '#ui/commands/Pressable.tsx';
import { CameraIcon, CheckIcon, JobsIcon, PeopleIcon, PlaceIcon, PublicIcon } from '#ui/icons.ts';
import { OnlineMark } from '#features/profile/hero/AvatarMarks.tsx';
import {
  hasActiveVerifiedBadge,
  type HeroCompany,
  industryLabel,
} from './companyIdentity.records.ts';
import { type HeroAdditions, HeroCover, HeroFact } from '#features/profile/hero/HeroCover.tsx';
import { HeroName } from '#features/profile/hero/HeroName.tsx';
import { HeroPanel } from '#features/profile/hero/HeroPanel.tsx';
import { StoryAvatar } from './StoryAvatar.tsx';
import { type CoverUploads, useCoverUploads } from './useCoverUploads.tsx';

/** For a page that reads the company's stories: the logo tells of them. Ours only create them. */
interface ReadStories {
  hasStories?: boolean;
  /**
   * Counts only together with `hasStories`; alone it changes nothing in the frame.
   */
  hasUnseenStories?: boolean;
  handleOpenStories?: () => void;
  /** The creation of a story is being prepared. */
  switchingContext?: boolean;
}

interface CompanyProfileHeroProps extends HeroAdditions, CoverUploads {
  company: HeroCompany;
  isOwner?: boolean;
  /**
   * Left out, it follows `isOwner`; an explicit false bars even an owner from editing.
   */
  canEditBrand?: boolean;
  normalizedWebsite?: string | null;
  onEditBrand?: () => void;
  onOpenLogoPreview?: () => void;
  onOpenCoverPreview?: () => void;
  isOnline?: boolean;
  profileSummaryStrip?: ReactNode;
  /**
   * True unless given. It has no effect for an owner, who is not shown `visitorActions` in either
   * case.
   */
  showVisitorActions?: boolean;
  visitorActions?: ReactNode;
  ownerChrome?: ReactNode;
  /**
   * Left out, the logo tells of no stories and offers no button to create one.
   */
  storyRuntime?: ReadStories & { canCreateStory?: boolean; openStoryCreator?: () => void };
}

/** The top of a company's profile, for visitors, for its people and on the saved page. */
export function CompanyProfileHero(props: CompanyProfileHeroProps) {
  const { company, isOwner, canEditBrand = isOwner, showVisitorActions = true } = props;
  // Null unless editing is allowed and at least one upload handler is given, so the checks on
  // `uploads` below cover both conditions.
  const uploads = useCoverUploads(props, canEditBrand);
  // Without a cover there is no picture to open, even when the page gives a handler.
  const preview = company.cover_image_url ? props.onOpenCoverPreview : undefined;
  // Falsy when there is neither an upload nor a preview, and then the cover gets no press. Uploads
  // decide the label when both are there.
  const press = (uploads || preview) && {
    label: uploads ? 'Immagini del profilo' : 'Apri cover',
    // Each call runs only if its part exists; with both, one press toggles the buttons and opens
    // the preview.
    onClick() {
      uploads?.toggle();
      preview?.();
    },
  };
  // Stands in the controls as long as the upload buttons are closed: `uploads?.buttons` is then
  // false or undefined. Once the cover's press opens them, they take its place.
  const editBrand = canEditBrand && props.onEditBrand && (
    <Button size="sm" icon={CameraIcon} onClick={props.onEditBrand}>
      Modifica immagini
    </Button>
  );
  return (
    <section>
      <HeroCover
        image={company.cover_image_url}
        alt={company.name || 'Cover'}
        compact={props.compactOwner && 'company'}
        press={press}
        chrome={props.ownerChrome}
        controls={uploads?.buttons || editBrand}
        areControlsShown
      >
        <div className="flex items-center gap-4 px-1">
          <Logo {...props} />
          <div className="min-w-0">
            <HeroName name={company.name} />
            {company.alias && <p className="truncate opacity-90">@{company.alias}</p>}
          </div>
        </div>
        <Facts company={company} website={normalizeWebUrl(props.normalizedWebsite)} />
        {!isOwner && showVisitorActions && props.visitorActions}
        <HeroPanel
          kind="company"
          about={(company.description || company.culture_description || '').trim()}
          title={company.name ?? ''}
        >
          {props.profileSummaryStrip}
        </HeroPanel>
      </HeroCover>
      {props.ownerOverlays}
      {props.storiesContent}
    </section>
  );
}

/**
 * `canCreateStory` is passed as false when missing, because `StoryAvatar` takes undefined as leave
 * for an owner without stories to create one. The picture can be opened only if there is a logo.
 */
function Logo({ company, storyRuntime: stories = {}, ...props }: CompanyProfileHeroProps) {
  return (
    <div className="relative shrink-0">
      <StoryAvatar
        variant="company"
        size={92}
        imageUrl={company.logo_url}
        fallbackName={company.name}
        hasStories={stories.hasStories}
        hasUnseenStories={stories.hasUnseenStories}
        onOpenStories={stories.handleOpenStories}
        onOpenImage={company.logo_url ? props.onOpenLogoPreview : undefined}
        isOwner={props.isOwner}
        canCreateStory={stories.canCreateStory ?? false}
        onCreateStory={stories.openStoryCreator}
        creatingStory={stories.switchingContext}
        protectNativeActions
      />
      {props.isOnline && <OnlineMark />}
      {hasActiveVerifiedBadge(company) && (
        <span className="absolute top-0 right-0 flex size-6 items-center justify-center rounded-full border-2 border-page bg-accent text-on-accent">
          <CheckIcon className="size-3.5" />
          <span className="sr-only">Azienda verificata</span>
        </span>
      )}
    </div>
  );
}

/**
 * Sets the known facts on two lines. Missing ones are filtered out before the dots are placed, so
 * `at` counts only what is shown: with no city and 50 employees the second line reads "50
 * dipendenti", with no dot before it. A line without facts has no children and is hidden by
 * `empty:hidden`.
 */
function Facts({ company, website }: { company: HeroCompany; website: string | null }) {
  const { industry, city, employee_count: size } = company;
  const link = website && (
    <Pressable href={website} className="underline">
      Sito web
    </Pressable>
  );
  // An empty value stays falsy here so that the filter below can drop it; a numeric 0 for the
  // employees drops out the same way. Icons must differ within a line, as their `displayName` is
  // the React key.
  const lines = {
    what: [
      { icon: JobsIcon, fact: industry && industryLabel(industry) },
      { icon: PublicIcon, fact: link },
    ],
    where: [
      { icon: PlaceIcon, fact: city },
      { icon: PeopleIcon, fact: size && `${size} dipendenti` },
    ],
  };
  return (
    <div className="flex flex-col gap-1 px-1">
      {Object.entries(lines).map(([name, facts]) => (
        <p key={name} className="flex flex-wrap gap-x-2 empty:hidden">
          {facts
            .filter(({ fact }) => fact)
            .map(({ icon, fact }, at) => (
              <Fragment key={icon.displayName}>
                {at > 0 && <span aria-hidden>•</span>}
                <HeroFact icon={icon}>{fact}</HeroFact>
              </Fragment>
            ))}
        </p>
      ))}
    </div>
  );
}
