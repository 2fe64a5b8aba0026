/*
 * Puts the sample sections on one page, with tabs to see all of them or a single one and a switch
 * between light and dark. One table of sections feeds both the tabs and the page. The hosts for
 * questions and toasts stand beside the sections, so changing the tab doesn't unmount them. Links
 * inside the samples move the memory router, not the address of the page.
 */
import { type ReactNode, useState } from 'react';
import { MemoryRouter } from 'react-router';
import { BrandMark } from '#ui/marks/BrandMark.tsx';
import { ConfirmHost } from '#ui/overlays/Confirm.tsx';
import { PinnedTabs } from '#ui/choices/PinnedTabs.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { ToastHost } from '#ui/overlays/toast.tsx';
import { Choices } from './Choices.tsx';
import { Commands } from './Commands.tsx';
import { Figures } from './Figures.tsx';
import { Forms } from './Forms.tsx';
import { Lists } from './Lists.tsx';
import { Marks } from './Marks.tsx';
import { Overlays } from './Overlays.tsx';
import { States } from './States.tsx';
import { Surfaces } from './Surfaces.tsx';

/**
 * The key is the tab's value, the first entry its label and the section's heading, the second the
 * component itself, not yet rendered. The order here is that of the tabs and of the page. A new
 * section needs a line here and nothing else, but can't be called `all`: that value is taken.
 */
const sections: Record<string, [string, () => ReactNode]> = {
  commands: ['Comandi', Commands],
  marks: ['Segni', Marks],
  forms: ['Moduli', Forms],
  surfaces: ['Superfici', Surfaces],
  lists: ['Elenchi', Lists],
  choices: ['Scelte', Choices],
  overlays: ['Livelli', Overlays],
  states: ['Stati', States],
  figures: ['Cifre', Figures],
};
const tabs = [
  { value: 'all', label: 'Tutto' },
  ...Object.entries(sections).map(([value, [label]]) => ({ value, label })),
];

/** Every display piece in every state, for whoever builds with them. Brings its own router. */
export default function Gallery() {
  // The class on the root element is what counts at the start; the state is a copy for the switch.
  // It is read into the state at the first mount only, so a change made elsewhere later would not
  // show here.
  const [theme, setTheme] = useState(
    document.documentElement.classList.contains('dark') ? 'dark' : 'light',
  );
  // A section that isn't chosen is not rendered at all, so what was typed or opened in it is lost:
  // going from `all` to `forms` and back starts the lists afresh.
  const [tab, setTab] = useState('all');
  return (
    <MemoryRouter>
      <main className="mx-auto max-w-3xl px-3 pb-16 sm:px-5">
        <header className="flex flex-wrap items-center gap-3 py-4">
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
              // State and class must change together. The second argument of `toggle` sets the
              // class instead of flipping it: 'light' takes `dark` away even if it was already
              // gone.
              setTheme(next);
              document.documentElement.classList.toggle('dark', next === 'dark');
            }}
          />
        </header>
        <PinnedTabs label="Pezzi" value={tab} onValueChange={setTab} items={tabs}>
          {Object.entries(sections).map(
            ([key, [title, Section]]) =>
              (tab === 'all' || tab === key) && (
                <section key={key} className="mt-8 flex min-w-0 flex-col gap-4">
                  <SectionHeading>{title}</SectionHeading>
                  <Section />
                </section>
              ),
          )}
        </PinnedTabs>
      </main>
      <ConfirmHost />
      <ToastHost />
    </MemoryRouter>
  );
}
