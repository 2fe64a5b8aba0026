/*
 * Shows the owner's own hero and turns taps on it into requests to open a dialog. The editable
 * data come from `profile`, while the rating and the radar and review counts come from a separate
 * read of the public page. Choosing a picture goes through hidden file inputs: the hero asks for a
 * field, its input is clicked, and the chosen file leaves through `open`.
 */
import { useRef, useState } from 'react';
import { asViewer } from '#core/identity/actingScope.ts';
import { useOwnerChrome } from '#core/page/layoutContexts.ts';
import { WorkerProfileHero } from '#features/worker-profile/hero/WorkerProfileHero.tsx';
import { useOwnPublicPage } from '#features/profile/page/useOwnPublicPage.ts';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import type {
  OwnerDialog,
  OwnerMetric,
  PictureField,
  WorkerOwnerRuntime,
} from './owner.records.ts';

interface OwnerHeroProps {
  runtime: WorkerOwnerRuntime;
  /** With the addresses of its pictures. */
  profile: EditorProfile;
  /**
   * Disables the fieldset, so no new picture can be chosen while a save is running.
   */
  saving: boolean;
  open(dialog: OwnerDialog): void;
  onOpenExperience(): void;
}

/**
 * The first member of each pair is the input's `name`, which `choose` looks up, and also the
 * `field` sent with the file.
 */
const pictureInputs = [
  ['profile_image', 'Immagine profilo'],
  ['cover_image', 'Copertina'],
] as const;

export function OwnerHero({ runtime, profile, saving, open, onOpenExperience }: OwnerHeroProps) {
  const { networkRuntime, parts } = runtime;
  const { profile_image: avatar, cover_image: cover } = profile;
  // Without a cover the controls show regardless of this state, as there is no picture for them to
  // hide.
  const [showsControls, setShowsControls] = useState(false);
  const inputs = useRef<HTMLFieldSetElement>(null);
  const choose = (field: PictureField) =>
    inputs.current?.querySelector<HTMLElement>(`[name=${field}]`)?.click();
  const metric = (metric: OwnerMetric) => () => open({ kind: 'metric', metric });
  const preview = (url: string) => () => open({ kind: 'picture', url });
  // Undefined until there is a public page, so each use reads it with `?.` and the hero is told
  // that counts may be unknown.
  const shown = usePublicPage(runtime);

  return (
    <div className="relative">
      <WorkerProfileHero
        profile={{ ...profile, rating: shown?.profile.rating }}
        isOwner
        animateIdentity={false}
        ownerChrome={useOwnerChrome()}
        unknownCounts
        profileConnectionStats={{ connection_count: runtime.connectionCount }}
        radarCount={shown?.counts?.radar}
        reviewCount={shown?.reviewsSummary?.count}
        experienceCount={profile.work_experiences?.length ?? 0}
        showCoverControls={showsControls || !cover}
        onToggleCoverControls={() => setShowsControls(!showsControls)}
        // The first tap only shows the controls, which the preview would cover.
        onCoverPreview={showsControls && cover ? preview(cover) : undefined}
        onProfileAvatarClick={avatar ? preview(avatar) : () => choose('profile_image')}
        onOpenProfileImage={() => choose('profile_image')}
        onOpenCoverImage={() => choose('cover_image')}
        onCreateStory={runtime.onCreateStory}
        onOpenExperience={onOpenExperience}
        onOpenNetwork={networkRuntime && metric('connections')}
        onOpenRadar={networkRuntime && metric('radar')}
        onOpenReviews={parts?.reviews && metric('reviews')}
      />
      <fieldset
        ref={inputs}
        disabled={saving}
        aria-label="Immagini del profilo"
        className="sr-only min-w-0"
      >
        {pictureInputs.map(([field, label]) => (
          <input
            key={field}
            type="file"
            name={field}
            aria-label={label}
            tabIndex={-1}
            accept={runtime.service.getProfileMediaPolicy().imageTypes.join(',')}
            onChange={({ target }) => {
              // Taken before the value is reset, because clearing a file input also empties its
              // `files`.
              const file = target.files?.[0];
              // Or choosing the same file again would not be noticed.
              target.value = '';
              // A picker closed without a choice leaves no file, and then no dialog opens.
              if (file) open({ kind: 'image', field, file });
            }}
          />
        ))}
      </fieldset>
    </div>
  );
}

/**
 * Reads the page as a visitor would see it, for the worker this owner holds. The visitor settings
 * follow the `asViewer` spread, so they win over equal names in it. The second argument is true
 * only while the app is in front and the route is active; a runtime that leaves out `routeActive`
 * counts as active.
 */
function usePublicPage(runtime: WorkerOwnerRuntime) {
  const { acting, ownedWorkerId, profileService, foreground, routeActive = true } = runtime;
  return useOwnPublicPage(runtime, foreground && routeActive, () =>
    profileService.getPublicProfile({
      context_type: 'worker',
      context_id: ownedWorkerId,
      ...asViewer(acting),
      preview_as_visitor: true,
      view_mode: 'authenticated_visitor',
    }),
  );
}
