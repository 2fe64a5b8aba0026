import type { ReactNode } from 'react';
import type { Icon } from '#ui/icons.ts';
import { ProfileImageFrame } from './ProfileImageFrame.tsx';

/** For a page that shows more of its own below the cover, or wants it short. None of ours does. */
export interface HeroAdditions {
  ownerOverlays?: ReactNode;
  /** Only the company's hero draws these. */
  storiesContent?: ReactNode;
  compactOwner?: boolean;
}

interface HeroCoverProps {
  image: string | null | undefined;
  alt: string;
  /** Whose short height it takes. */
  compact?: 'worker' | 'company' | false;
  /** What a tap on the bare cover does, and how a keyboard's user is told. */
  press?: { label: string; onClick: () => void } | false;
  /** The header's controls, where the page draws them itself. */
  chrome?: ReactNode;
  /** Below the header at the right, while `areControlsShown`. */
  controls?: ReactNode;
  areControlsShown?: boolean;
  animate?: boolean;
  children: ReactNode;
}

/** The tall picture at the top of a profile, with who it is over its lower part. */
export function HeroCover(props: HeroCoverProps) {
  const { image, alt, compact, press, chrome, controls, areControlsShown, animate } = props;
  return (
    <div
      data-compact={compact || undefined}
      className="ql-profile-cover relative flex flex-col justify-end overflow-clip lg:rounded-b-xl"
    >
      {image && (
        <ProfileImageFrame
          cover
          src={image}
          alt={alt}
          className="absolute inset-0 size-full object-cover"
        />
      )}
      <div className="ql-profile-shade absolute inset-0" />
      {press && (
        <button
          type="button"
          aria-label={press.label}
          onClick={() => press.onClick()}
          className="absolute inset-0 size-full -outline-offset-4"
        />
      )}
      {chrome}
      {controls && (
        <div
          inert={!areControlsShown}
          className="ql-profile-cover-controls absolute top-[calc(var(--quillorant-safe-top)+64px)] right-3 flex gap-2"
        >
          {controls}
        </div>
      )}
      {/* Always over a dark picture, so it takes the dark theme's colours in both themes. */}
      <div
        data-animate={animate}
        className="ql-profile-identity dark relative mx-auto mt-28 flex w-full max-w-170 flex-col gap-4 px-3 pb-3 text-text sm:px-5 sm:pb-5"
      >
        {props.children}
      </div>
    </div>
  );
}

/** A fact about the profile, behind its icon. */
export function HeroFact({ icon: Icon, children }: { icon: Icon; children: ReactNode }) {
  return (
    <span className="flex min-w-0 gap-1.5">
      <Icon className="mt-0.5 size-4 shrink-0 opacity-80" />
      <span className="line-clamp-2 wrap-anywhere">{children}</span>
    </span>
  );
}
