/*
 * Shows a searchable list of help answers, narrowed by the typed words and by one topic chip. Both
 * choices live in local state, and each render works the list out again from them through
 * searchHelpQuestions, so the count, the cards and the empty state cannot disagree. The questions
 * come with the bundle, which is why there is no loading or error state. While the page is not in
 * the foreground it is inert but stays mounted, so the search is still there on return.
 */
import { useState } from 'react';
import { counted } from '#core/display/format.ts';
import { Button } from '#ui/commands/Button.tsx';
import { Link } from '#ui/commands/Link.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { Chip } from '#ui/marks/Chip.tsx';
import { Disclosure } from '#ui/lists/Disclosure.tsx';
import { Empty } from '#ui/states/Empty.tsx';
import { HelpIcon, SearchIcon } from '#ui/icons.ts';
import { Note } from '#ui/surfaces/Note.tsx';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { maxQueryLength, searchHelpQuestions } from './help.ts';
import { type HelpQuestion, type HelpTopic, helpTopics } from './questions.ts';

/** Questions and answers that need no connection. Nothing typed here leaves the device. */
export default function HelpPage({ foreground = true }: { foreground?: boolean }) {
  const [query, setQuery] = useState('');
  const [topic, setTopic] = useState<HelpTopic>('all');
  // Derived and not kept in state, so there is nothing to bring up to date when a filter changes.
  // The entries keep the order they have in helpQuestions.
  const found = searchHelpQuestions(query, topic);
  // Compares the raw text: two spaces already count as a filter, although they narrow nothing, so
  // the button that empties the field is offered then too.
  const isFiltered = query !== '' || topic !== 'all';
  // Has to reset both. With only the query cleared, a chosen topic would go on hiding the other
  // topics' answers.
  const showAll = () => {
    setQuery('');
    setTopic('all');
  };

  // Results follow each keystroke, so submitting has nothing to do, and preventDefault keeps Enter
  // from reloading the page. The count stands in an output element, which lets screen readers
  // announce it as it changes.
  return (
    <Page inert={!foreground}>
      <PageHeader
        title="Aiuto"
        mark={<HelpIcon className="text-accent" />}
        text="Domande e istruzioni per usare l’app."
      />

      <form
        // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- older phones do not know the tag
        role="search"
        className="flex flex-col gap-2"
        onSubmit={(event) => event.preventDefault()}
      >
        <SearchField
          label="Cerca un argomento"
          placeholder="Cerca un argomento"
          value={query}
          onValueChange={setQuery}
          maxLength={maxQueryLength}
          autoCapitalize="none"
          aria-describedby="help-search-hint"
        />
        <p id="help-search-hint" className="px-4 text-xs text-muted">
          Scrivi, per esempio, profilo, privacy o Spotify. Non inserire dati personali.
        </p>
      </form>

      <fieldset>
        <legend className="mb-3 text-lg font-semibold">Argomenti</legend>
        <div className="flex flex-wrap gap-2">
          {helpTopics.map(({ id, label }) => (
            <Chip key={id} selected={id === topic} onClick={() => setTopic(id)}>
              {label}
            </Chip>
          ))}
        </div>
      </fieldset>

      <section className="flex flex-col gap-3">
        <div className="flex flex-wrap items-center justify-between gap-x-3">
          <h2 className="flex min-h-9 items-center text-lg font-semibold">Domande frequenti</h2>
          {isFiltered && (
            <Button variant="plain" size="sm" className="-mr-4" onClick={showAll}>
              Mostra tutti gli argomenti
            </Button>
          )}
          <output className="w-full text-muted">
            {counted(found.length, 'risposta trovata', 'risposte trovate')}
          </output>
        </div>
        {found.length > 0 ? (
          <Card list>
            {found.map((entry) => (
              <Question key={entry.id} {...entry} />
            ))}
          </Card>
        ) : (
          <Empty
            icon={SearchIcon}
            title="Nessuna risposta trovata"
            text="Prova con una parola diversa o mostra tutti gli argomenti."
          />
        )}
      </section>

      <Note title="Informazioni sull’assistenza">
        Qui puoi consultare le risposte. La chat con l’assistente e l’invio di segnalazioni non sono
        disponibili in questa pagina. La ricerca non invia messaggi.
      </Note>
    </Page>
  );
}

/**
 * Takes a whole entry by spread but draws three of its fields. Links are keyed by their address,
 * so one question must not list the same address twice.
 */
function Question({ question, answer, links }: HelpQuestion) {
  return (
    <Disclosure title={question}>
      <p className="text-pretty text-muted">{answer}</p>
      {links.map(({ label, to }) => (
        <Link
          key={to}
          to={to}
          className="mt-1 inline-flex min-h-11 items-center font-semibold text-accent"
        >
          {label}
        </Link>
      ))}
    </Disclosure>
  );
}
