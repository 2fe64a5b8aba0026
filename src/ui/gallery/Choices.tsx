/*
 * Shows tabs, a segmented switch and a carousel with sample content. The chosen tab and the chosen
 * view are two separate states: the pieces get them as a value and hand a new one back through
 * `onValueChange`. Neither is stored, so a new mount starts again at 'posts' and 'month'.
 */
import { useState } from 'react';
import { Card } from '#ui/surfaces/Card.tsx';
import { Carousel } from '#ui/choices/Carousel.tsx';
import { CountBadge } from '#ui/marks/CountBadge.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { pictures } from './samples.ts';

/**
 * `as const` keeps every `value` a literal, from which the state below takes its type: 'posts' |
 * 'jobs' | 'people'. Without it that type would be plain `string`, and a misspelt tab would
 * compile.
 */
const tabs = [
  { value: 'posts', label: 'Post' },
  { value: 'jobs', label: 'Annunci', end: <CountBadge count={3} /> },
  { value: 'people', label: 'Persone' },
] as const;

/**
 * The pictures are laid out three times over, so a url can't be the key of its card. The index
 * can, because the row is never reordered.
 */
export function Choices() {
  const [tab, setTab] = useState<(typeof tabs)[number]['value']>('posts');
  const [view, setView] = useState('month');
  return (
    <>
      <Tabs label="Risultati" value={tab} onValueChange={setTab} items={tabs}>
        {tabs.map(({ value, label }) => (
          <TabPanel key={value} value={value} className="py-4">
            Qui stanno i risultati della scheda {label}.
          </TabPanel>
        ))}
      </Tabs>
      <Segmented
        label="Vista dell’agenda"
        value={view}
        onValueChange={setView}
        items={[
          { value: 'day', label: 'Giorno' },
          { value: 'week', label: 'Settimana' },
          { value: 'month', label: 'Mese' },
        ]}
      />
      <Carousel label="Storie">
        {[...pictures, ...pictures, ...pictures].map((url, index) => (
          // oxlint-disable-next-line react/no-array-index-key
          <Card key={index} flush className="w-36">
            <img src={url} alt="" className="aspect-3/4 w-full object-cover" />
          </Card>
        ))}
      </Carousel>
    </>
  );
}
