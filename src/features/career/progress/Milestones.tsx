/*
 * Shows a worker's milestones as a grid of cards, below a count and a filter. The filter is local
 * state and narrows the cards only: the count comes from the summary and stays put. Each card
 * takes its icon, rarity and colour from lookup tables that have a fallback, so a value they do
 * not list still gives a complete card.
 */
import { useState } from 'react';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { PercentBar } from '#ui/figures/PercentBar.tsx';
import {
  GrowthIcon,
  type Icon,
  JobsIcon,
  PeopleIcon,
  PersonIcon,
  PortfolioIcon,
  PrivateIcon,
  ProfessionalIcon,
  SkillIcon,
  StarIcon,
} from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import type { Tone } from '#ui/tones.ts';
import { Emblem } from '#ui/marks/Emblem.tsx';
import { Remark } from '../figures/pieces.tsx';
import type { Milestone, WorkerProgress } from './progress.records.ts';

/**
 * Keys are typed as unknown so that any category can be looked up without a cast; one not listed
 * here gets the general icon.
 */
const categoryIcons = new Map<unknown, Icon>([
  ['profile', PersonIcon],
  ['skills', SkillIcon],
  ['evidence', PortfolioIcon],
  ['opportunities', JobsIcon],
  ['reputation', StarIcon],
  ['activity', GrowthIcon],
  ['network', PeopleIcon],
]);
export const iconOfMilestone = ({ category }: Milestone) =>
  categoryIcons.get(category) ?? ProfessionalIcon;

/**
 * The ordinary rarity has no entry: MilestoneCard supplies its label and colour when the lookup
 * finds nothing.
 */
const rarities = new Map<unknown, [label: string, tone: Tone]>([
  ['legendary', ['Leggendario', 'amber']],
  ['epic', ['Epico', 'violet']],
  ['rare', ['Raro', 'sky']],
]);

/**
 * The values 'all' and 'earned' are compared by name in Milestones, so renaming one here means
 * changing it there.
 */
const filters = [
  { value: 'all', label: 'Tutti' },
  { value: 'earned', label: 'Presenti oggi' },
  { value: 'open', label: 'In corso' },
];

export function Milestones({ data: { summary, milestones } }: { data: WorkerProgress }) {
  const [filter, setFilter] = useState('all');
  // Under 'open' the right-hand comparison is false, so the milestones with earned false remain;
  // under 'earned' it is true and the others remain.
  const shown = milestones.filter(
    ({ earned }) => filter === 'all' || earned === (filter === 'earned'),
  );
  return (
    <div className="flex flex-col gap-4">
      <Card className="grid items-center gap-x-6 gap-y-3 sm:grid-cols-[auto_1fr]">
        <div>
          <p className="text-2xl font-bold tabular-nums">
            {summary.earned_milestones}/{summary.total_milestones}
          </p>
          <p className="text-muted">Traguardi del profilo corrente</p>
        </div>
        <Segmented
          label="Traguardi mostrati"
          value={filter}
          onValueChange={setFilter}
          items={filters}
          className="*:px-1"
        />
      </Card>
      <ul className="grid grid-cols-2 gap-3 md:grid-cols-4">
        {shown.map((milestone) => (
          <MilestoneCard key={milestone.key} milestone={milestone} />
        ))}
      </ul>
    </div>
  );
}

function MilestoneCard({ milestone }: { milestone: Milestone }) {
  // The percentage comes with the data and is not worked out from current and target here.
  const { title, description, earned, current, target, progress_percent } = milestone;
  const [rarity, accent] = rarities.get(milestone.rarity) ?? ['Comune', 'green'];
  // Until it is earned a card is grey and shows the private icon, whatever its rarity; the
  // rarity's label is still written below.
  const tone = earned ? accent : 'grey';
  return (
    <Card as="li" className="flex flex-col gap-2">
      <Emblem icon={earned ? iconOfMilestone(milestone) : PrivateIcon} tone={tone} />
      <div className="grow">
        <h2 className="font-semibold">{title}</h2>
        <Remark className="line-clamp-3">{description}</Remark>
      </div>
      <PercentBar value={progress_percent} tone={tone} />
      <p className="flex justify-between text-xs text-muted">
        <span>{rarity}</span>
        <span className="font-semibold tabular-nums">
          {current}/{target}
        </span>
      </p>
    </Card>
  );
}
