/*
 * Draws the top of a profile from finished texts and pictures, for workers and companies alike. It
 * has no handlers and no state: anything that can be pressed comes in through `chrome`. The
 * optional parts vanish when they are empty, while the name, the avatar and the list of counters
 * are always drawn.
 */
import type { ReactNode } from 'react';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { ProfessionalIcon } from '#ui/icons.ts';

interface ProfileHeroProps {
  type: 'worker' | 'company';
  name: string;
  avatar?: string;
  /**
   * Without it the black background stays, and the white text remains readable.
   */
  cover?: string;
  alias?: string;
  /** After the alias: a professional label, a sector. */
  label?: string;
  /** What somebody does. */
  job?: string;
  about?: string;
  /**
   * The grid has four columns, so a fifth counter would start a second row. The label is the key,
   * and the reversed column puts each figure above its label while the markup keeps the term
   * first.
   */
  counters: readonly { label: string; value: ReactNode }[];
  /** The header's controls, where the page draws them itself. */
  chrome?: ReactNode;
}

/** The top of a profile: who it is over their cover, then a few words and figures. */
export function ProfileHero(props: ProfileHeroProps) {
  const { type, name, avatar, cover, alias, label, job, about, counters, chrome } = props;
  const byline = [alias && `@${alias}`, label].filter(Boolean).join(' · ');
  // Cover, gradient and identity row are all positioned, so they stack in source order. The
  // gradient has to stay between the other two to darken the picture but not the name.
  return (
    <section>
      <div className="relative flex h-[68svh] max-h-170 min-h-130 flex-col justify-end overflow-hidden bg-black text-white">
        {cover && (
          <img
            src={cover}
            alt={`Cover di ${name}`}
            decoding="sync"
            className="absolute inset-0 size-full object-cover"
          />
        )}
        <div className="absolute inset-0 bg-linear-to-t from-black/85 to-transparent to-68%" />
        {chrome}
        <div className="relative flex items-center gap-4 p-4">
          <Avatar name={name} image={avatar} type={type} size={96} />
          <div className="min-w-0">
            <h1 className="truncate text-2xl font-bold">{name}</h1>
            {byline && <p className="truncate">{byline}</p>}
            {job && (
              <p className="flex items-center gap-1.5 truncate">
                <ProfessionalIcon className="size-4 shrink-0" />
                {job}
              </p>
            )}
          </div>
        </div>
      </div>
      <div className="flex flex-col gap-4 border-b border-line bg-surface p-4">
        {about && <p className="line-clamp-3 whitespace-pre-line">{about}</p>}
        <dl className="grid grid-cols-4 divide-x divide-line text-center">
          {counters.map((counter) => (
            <div key={counter.label} className="flex min-w-0 flex-col-reverse px-1">
              <dt className="truncate text-2xs text-muted">{counter.label}</dt>
              <dd className="text-lg font-bold tabular-nums">{counter.value}</dd>
            </div>
          ))}
        </dl>
      </div>
    </section>
  );
}
