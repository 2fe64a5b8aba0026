/*
 * Draws the top of a worker's page by handing a profile and a set of optional handlers to the
 * shared hero parts. `isOwner` decides between the owner's picture controls and the visitor's
 * actions. The component keeps no state: showing the controls or opening a picture is asked of the
 * page through callbacks. The portrait and the counters are worked out by two helpers that receive
 * the same props.
 */
import type { ReactNode } from 'react';
import { productName } from '#core/release/product.ts';
import { Button } from '#ui/commands/Button.tsx';
import { missing } from '#core/display/format.ts';
import { CameraIcon, ImageIcon, JobsIcon, PlaceIcon } from '#ui/icons.ts';
import { initials } from '#ui/marks/initials.ts';
import { StoryRing } from '#ui/marks/StoryRing.tsx';
import type { WorkerProfile } from '../page/profile.records.ts';
import { CreateStoryButton, OnlineMark } from '#features/profile/hero/AvatarMarks.tsx';
import { ratingText, reviewsLabel } from '#features/profile/hero/hero.records.ts';
import { type HeroAdditions, HeroCover, HeroFact } from '#features/profile/hero/HeroCover.tsx';
import { HeroName } from '#features/profile/hero/HeroName.tsx';
import { type Counter, HeroCounters, HeroPanel } from '#features/profile/hero/HeroPanel.tsx';
import { ProfileImageFrame } from '#features/profile/hero/ProfileImageFrame.tsx';

/**
 * Null and an absent count are treated alike throughout.
 */
type Count = number | null;
type Action = () => void;

/**
 * `compactOwner` and `ownerOverlays`, used below, come from `HeroAdditions`.
 */
export interface WorkerProfileHeroProps extends HeroAdditions {
  profile: Omit<WorkerProfile, 'id'>;
  isOwner?: boolean;
  /**
   * Has no effect for visitors, because no controls are built for them.
   */
  showCoverControls?: boolean;
  onToggleCoverControls?: Action;
  onCoverPreview?: Action;
  /** These two begin to replace the picture. */
  onOpenProfileImage?: Action;
  onOpenCoverImage?: Action;
  /**
   * Runs for the owner, and for visitors when there are stories. Otherwise the portrait is not a
   * button.
   */
  onProfileAvatarClick?: Action;
  /** For a page that reads the worker's stories. Ours leave them to Home. */
  hasStories?: boolean;
  hasUnseenStories?: boolean;
  onCreateStory?: Action;
  isOnline?: boolean;
  profileConnectionStats?: { connection_count?: Count } | null;
  onOpenNetwork?: Action;
  radarCount?: Count;
  onOpenRadar?: Action;
  experienceCount?: Count;
  onOpenExperience?: Action;
  reviewCount?: Count;
  onOpenReviews?: Action;
  /** A missing counter is unknown rather than zero. */
  unknownCounts?: boolean;
  /**
   * Ignored when `isOwner` is set, even if the page passes it.
   */
  visitorActions?: ReactNode;
  ownerChrome?: ReactNode;
  animateIdentity?: boolean;
}

/** The top of a worker's profile, for visitors, for the owner and on the saved page. */
export function WorkerProfileHero(props: WorkerProfileHeroProps) {
  const { profile, isOwner, onCoverPreview, animateIdentity = true } = props;
  const { full_name: name, alias, professional_label: label } = profile;
  const byline = [alias && `@${alias}`, label].filter(Boolean).join(' · ');
  // A visitor's press must not bring up the owner's controls, so the handler is dropped here even
  // if it was passed.
  const toggleControls = isOwner ? props.onToggleCoverControls : undefined;
  // With neither handler this is undefined, and the cover gets no press action. When both are
  // present, one press runs both, the toggle first, and the label speaks of the toggle.
  const press = (toggleControls || onCoverPreview) && {
    label: toggleControls ? 'Immagini del profilo' : 'Apri cover',
    onClick() {
      toggleControls?.();
      onCoverPreview?.();
    },
  };
  // For visitors this is false or undefined instead of a pair of buttons.
  const controls = isOwner && (
    <>
      <Button size="sm" icon={CameraIcon} onClick={props.onOpenProfileImage}>
        Logo
      </Button>
      <Button size="sm" icon={ImageIcon} onClick={props.onOpenCoverImage}>
        Cover
      </Button>
    </>
  );
  // React leaves out an attribute that is undefined, so `data-reveal-skip` is present only when
  // `animateIdentity` is false.
  return (
    <section data-reveal-skip={animateIdentity ? undefined : ''}>
      <HeroCover
        image={profile.cover_image}
        alt={`Cover di ${name || 'profilo'}`}
        compact={props.compactOwner && 'worker'}
        press={press}
        chrome={props.ownerChrome}
        controls={controls}
        areControlsShown={props.showCoverControls}
        animate={animateIdentity}
      >
        <div className="flex items-start gap-4 px-1">
          <Portrait {...props} />
          <div className="flex min-w-0 flex-col gap-0.5">
            <HeroName name={name} />
            {byline && <p className="truncate text-xs opacity-90 sm:text-sm">{byline}</p>}
            <HeroFact icon={JobsIcon}>{profile.job_title || 'Professionista'}</HeroFact>
            {/* The saved page does not know the place, and must stand where the live one will. */}
            <div className="min-h-5">
              {profile.location && <HeroFact icon={PlaceIcon}>{profile.location}</HeroFact>}
            </div>
          </div>
        </div>
        {!isOwner && props.visitorActions}
        <HeroPanel
          kind="worker"
          about={profile.bio?.trim() ?? ''}
          title={`Bio di ${name || 'profilo'}`}
        >
          <HeroCounters counters={countersOf(props)} />
        </HeroPanel>
      </HeroCover>
      {props.ownerOverlays}
    </section>
  );
}

/**
 * Builds the four counters in the order of display, each with the handler that opens its details.
 */
function countersOf(props: WorkerProfileHeroProps): Counter[] {
  // Zero is a known count: with `unknownCounts` set, null and undefined are unknown but 0 is not.
  // Without the flag no count is unknown.
  const isUnknown = (count?: Count) => props.unknownCounts && (count ?? null) === null;
  // With `unknownCounts`, null shows `missing`, 0 shows 0 and 7 shows 7. Without it, null shows 0.
  const shown = (count?: Count) => (isUnknown(count) ? missing : count || 0);
  const connections = props.profileConnectionStats?.connection_count;
  // Label and value are chosen together. While the number of reviews is unknown the rating is held
  // back too, even if the profile carries one.
  const reputation = isUnknown(props.reviewCount)
    ? { label: 'Recensioni', value: missing }
    : { label: reviewsLabel(props.reviewCount || 0), value: ratingText(props.profile.rating) };
  return [
    { label: 'Collegamenti', value: shown(connections), onClick: props.onOpenNetwork },
    { label: 'Nel radar', value: shown(props.radarCount), onClick: props.onOpenRadar },
    { label: 'Esperienze', value: shown(props.experienceCount), onClick: props.onOpenExperience },
    { ...reputation, accent: true, onClick: props.onOpenReviews },
  ];
}

/**
 * The initials lie under the picture, so they show when there is none. Once there is a picture
 * they are hidden from screen readers, because its `alt` already gives the name.
 */
function Portrait(props: WorkerProfileHeroProps) {
  const { profile, isOwner, hasStories, onCreateStory } = props;
  // Trimming comes before `||`, so a name made only of spaces also falls back to `productName`.
  const name = profile.full_name?.trim() || productName;
  const picture = (
    <span className="ql-profile-initials relative flex size-full items-center justify-center overflow-hidden rounded-full border-2 border-white/80 text-2xl font-bold">
      <span aria-hidden={Boolean(profile.profile_image)}>{initials(name)}</span>
      {profile.profile_image && (
        <ProfileImageFrame
          src={profile.profile_image}
          alt={name}
          className="absolute inset-0 size-full object-cover"
        />
      )}
    </span>
  );
  // The owner, or anybody when there are stories, gets the picture inside a button, and a visitor
  // without stories gets it plain. Stories decide the button's label even for the owner. The
  // optional call keeps a press harmless when the page passed no handler.
  return (
    <div className="relative size-24 shrink-0 sm:size-28">
      {hasStories && (
        <span className="absolute -inset-1.5">
          <StoryRing active={props.hasUnseenStories} />
        </span>
      )}
      {isOwner || hasStories ? (
        <button
          type="button"
          aria-label={hasStories ? 'Apri stories profilo' : 'Apri immagine profilo'}
          onClick={() => props.onProfileAvatarClick?.()}
          className="ql-press block size-full rounded-full"
        >
          {picture}
        </button>
      ) : (
        picture
      )}
      {props.isOnline && <OnlineMark />}
      {isOwner && onCreateStory && <CreateStoryButton label="Crea story" onClick={onCreateStory} />}
    </div>
  );
}
