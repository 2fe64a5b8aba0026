/*
 * Draws one chip for each news topic and reports the new choice when a chip is pressed. It keeps
 * no state: the parent passes the chosen topics in and has to feed back what onChange hands it.
 */
import { Carousel } from '#ui/choices/Carousel.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { type NewsCategory, newsCategories } from '../adapter/replies.records.ts';
import { newsLabelOf } from './news.records.ts';

interface NewsTopicsProps {
  chosen: readonly NewsCategory[];
  disabled: boolean;
  onChange(chosen: NewsCategory[]): void;
}

/** An address can choose a topic that lies outside the strip. */
function bringIntoSight(topic: HTMLElement | null): void {
  // React may also call a ref with null when the chip goes away, hence the optional chaining.
  topic?.scrollIntoView({ inline: 'center', block: 'nearest' });
}

/** Without a choice, news of all topics are listed. */
export function NewsTopics({ chosen, disabled, onChange }: NewsTopicsProps) {
  // First in the order of the strip, not of the choice, so that just one chip scrolls into view
  // even when several are chosen.
  const first = newsCategories.find((topic) => chosen.includes(topic));
  return (
    <div className="flex flex-col gap-3">
      <SectionHeading>Argomenti</SectionHeading>
      <Carousel label="Argomenti" className="-mx-3 gap-2! px-3 py-1 sm:mx-0 sm:px-0">
        {newsCategories.map((topic) => {
          const isChosen = chosen.includes(topic);
          // With hr and pa chosen, a press on hr reports pa alone; a press on a topic not yet
          // chosen puts it at the end.
          const others = chosen.filter((other) => other !== topic);
          return (
            <Chip
              key={topic}
              ref={topic === first ? bringIntoSight : undefined}
              selected={isChosen}
              disabled={disabled}
              onClick={() => onChange(isChosen ? others : [...others, topic])}
            >
              {newsLabelOf(topic)}
            </Chip>
          );
        })}
      </Carousel>
    </div>
  );
}
