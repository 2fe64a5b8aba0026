import { type ReactNode, useState } from 'react';
import { MemoryRouter } from 'react-router';
import { BrandMark } from '../BrandMark.tsx';
import { ConfirmHost } from '../Confirm.tsx';
import { SectionHeading } from '../SectionHeading.tsx';
import { Segmented } from '../Segmented.tsx';
import { ToastHost } from '../toast.tsx';
import { Choices } from './Choices.tsx';
import { Commands } from './Commands.tsx';
import { Figures } from './Figures.tsx';
import { Forms } from './Forms.tsx';
import { Lists } from './Lists.tsx';
import { Marks } from './Marks.tsx';
import { Overlays } from './Overlays.tsx';
import { States } from './States.tsx';
import { Surfaces } from './Surfaces.tsx';

const sections: [string, string, () => ReactNode][] = [
  ['comandi', 'Comandi', Commands],
  ['segni', 'Segni', Marks],
  ['moduli', 'Moduli', Forms],
  ['superfici', 'Superfici', Surfaces],
  ['elenchi', 'Elenchi', Lists],
  ['scelte', 'Scelte', Choices],
  ['livelli', 'Sopra la pagina', Overlays],
  ['stati', 'Stati', States],
  ['cifre', 'Cifre', Figures],
];

/** Every display piece in every state, for whoever builds with them. Brings its own router. */
export default function Gallery() {
  const [theme, setTheme] = useState(
    document.documentElement.classList.contains('dark') ? 'dark' : 'light',
  );
  return (
    <MemoryRouter>
      <main className="mx-auto flex max-w-3xl flex-col gap-10 px-3 py-6 sm:px-5">
        <header className="flex flex-wrap items-center gap-3">
          <BrandMark className="size-10" glow />
          <h1 className="grow text-2xl font-bold">Quillorant</h1>
          <Segmented
            label="Tema"
            value={theme}
            items={[
              { value: 'light', label: 'Chiaro' },
              { value: 'dark', label: 'Scuro' },
            ]}
            onValueChange={(next) => {
              setTheme(next);
              document.documentElement.classList.toggle('dark', next === 'dark');
            }}
          />
        </header>
        {sections.map(([id, title, Section]) => (
          <section key={id} id={id} className="flex min-w-0 flex-col gap-4">
            <SectionHeading>{title}</SectionHeading>
            <Section />
          </section>
        ))}
      </main>
      <ConfirmHost />
      <ToastHost />
    </MemoryRouter>
  );
}
