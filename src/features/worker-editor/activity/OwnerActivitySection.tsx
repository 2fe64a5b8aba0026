/*
 * Lays out what a profile has published: stories and reels, an optional music block, then its
 * posts. Nothing of this is drawn until the account, the scope and the user agree. The stories are
 * wrapped in `RetainedStories` only for a worker with retention enabled, and the posts get a scope
 * rebuilt from the runtime's one.
 */
import { type ReactNode, useMemo } from 'react';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { ProfileEphemeralSection } from '#features/ephemeral/stories/ProfileEphemeralSection.tsx';
import { NewsIcon, StoryIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { CardHeading } from '#ui/surfaces/CardHeading.tsx';
import { canActOnOwnActivity } from './ownPosts.records.ts';
import { OwnPosts, type OwnPostsProps } from './OwnPosts.tsx';
import { RetainedStories } from './RetainedStories.tsx';

/**
 * `scope` is taken out of the posts' props and comes from `ScreenRuntime` instead, because the two
 * have different shapes: `context_type` here, `contextType` there.
 */
interface OwnerActivityProps
  extends Omit<OwnPostsProps, 'scope'>,
    Pick<ScreenRuntime, 'accountId' | 'scope' | 'keepSessionView'> {
  ephemeralEnabled: boolean;
  /** In the phone's application, where a worker's stories outlast a stay in the background. */
  retentionEnabled: boolean;
  /** A worker's music block. */
  music?: ReactNode;
}

/** What the acting worker or company has published. */
export default function OwnerActivitySection(props: OwnerActivityProps) {
  const { accountId, user, scopeKey } = props;
  // The assertions speak to the type checker only. Either value may still be missing at this
  // point, which is why nothing is drawn from them before the check below.
  const contextType = props.scope.context_type!;
  const contextId = props.scope.context_id!;
  // Stays above the early return, since hooks must run in the same order on every render. The memo
  // keeps the same object until one of the three values changes.
  const scope = useMemo(
    () => ({ accountId, contextType, contextId }),
    [accountId, contextType, contextId],
  );
  // The user record and the runtime are separate props and may briefly disagree, for instance
  // around a change of account. Until they match, a note takes the place of the content.
  if (!canActOnOwnActivity(accountId, props.scope) || user.id !== accountId) {
    return <Note role="status">Verifica del profilo attivo…</Note>;
  }

  // Built once here, so both branches below show the same section whether it is retained or not.
  const stories = (
    <ProfileEphemeralSection
      canCreate
      profileActivity
      targetType={contextType}
      targetId={contextId}
    />
  );
  // A new `scopeKey` remounts everything beneath, so no state of one profile is carried over to
  // the next. Further down, `scope` must follow the spread of `props`, or the runtime's scope
  // would win.
  return (
    <div key={scopeKey} className="flex flex-col gap-6">
      {props.ephemeralEnabled && (
        <section aria-label="Stories e Reel" className="flex flex-col gap-3">
          <CardHeading
            level={3}
            icon={StoryIcon}
            title="Stories e Flash Reel"
            text="I contenuti del tuo profilo"
          />
          {props.retentionEnabled && contextType === 'worker' ? (
            <RetainedStories keepSessionView={props.keepSessionView}>{stories}</RetainedStories>
          ) : (
            stories
          )}
        </section>
      )}
      {props.music}
      <section aria-label="Post del proprietario" className="flex flex-col gap-3">
        <CardHeading
          level={3}
          icon={NewsIcon}
          title="Post recenti"
          text="Post e contenuti professionali"
        />
        <OwnPosts {...props} scope={scope} />
      </section>
    </div>
  );
}
