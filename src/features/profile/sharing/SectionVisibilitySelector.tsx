/*
 * Lets an owner choose the audience of a profile section, and offers a card for explanations
 * beside such choices. The selector keeps no state: the chosen level comes in as `value` and a
 * click goes out through `onChange` with the section's key.
 */
import type { ReactNode } from 'react';
import type { Visibility } from '#core/identity/userContext.ts';
import { type Icon, PeopleIcon, PrivateIcon, PublicIcon } from '#ui/icons.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { type SharedSection, visibilityLevels } from './visibility.records.ts';

const icons = { public: PublicIcon, followers: PeopleIcon, private: PrivateIcon };
/**
 * Takes the order of the chips from `visibilityLevels`: Pubblico, Collegamenti, Privato. A level
 * added there also needs an icon above.
 */
const levels = Object.keys(visibilityLevels) as Visibility[];

interface SelectorProps<Key extends string> {
  section: SharedSection<Key>;
  value: Visibility;
  onChange(key: Key, level: Visibility): void;
}

/** Who sees one section of a worker's or a company's profile. */
export function SectionVisibilitySelector<Key extends string>(props: SelectorProps<Key>) {
  // Each chip's label includes the section, as in "Tariffa: Privato", because several selectors
  // with the same three words may share a screen. Clicking the selected chip calls `onChange`
  // again with the same level.
  const { key, label, description, note } = props.section;
  return (
    <div className="rounded-lg border border-line bg-surface p-3">
      <h3 className="font-semibold">{label}</h3>
      <p className="text-pretty text-muted">{description}</p>
      <div className="mt-3 flex flex-wrap gap-1.5">
        {levels.map((level) => (
          <Chip
            key={level}
            icon={icons[level]}
            aria-label={`${label}: ${visibilityLevels[level]}`}
            selected={level === props.value}
            className="grow justify-center px-2.5!"
            onClick={() => props.onChange(key, level)}
          >
            {visibilityLevels[level]}
          </Chip>
        ))}
      </div>
      {note && <p className="mt-2 text-xs text-muted">{note}</p>}
    </div>
  );
}

export function VisibilityInfoCard(props: { icon: Icon; title: string; children: ReactNode }) {
  // Renamed with a capital, since JSX would read a lowercase `icon` as an HTML tag.
  const { icon: Sign, title, children } = props;
  return (
    <section className="flex gap-3 rounded-lg bg-sunken p-3">
      <Sign className="shrink-0 text-accent" />
      <div className="flex min-w-0 grow flex-col gap-2 text-muted">
        <h3 className="font-semibold text-text">{title}</h3>
        {children}
      </div>
    </section>
  );
}
