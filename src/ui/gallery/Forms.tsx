/*
 * Shows the form fields with sample content, some held in state here and some left to the browser.
 * The search runs in a circle: the query makes a test, the test filters the sample people, and
 * picking one writes that name back as the query. Nothing is sent; the chosen files are merely
 * counted in a toast.
 */
import { useState } from 'react';
import { finderOf } from '#core/data/plain.ts';
import { Avatar } from '#ui/marks/Avatar.tsx';
import { AmountField } from '#ui/forms/AmountField.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { FileButton } from '#ui/commands/FileButton.tsx';
import { CompanyIcon, MailIcon, PersonIcon } from '../icons.ts';
import { SearchField } from '#ui/forms/SearchField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { Switch } from '#ui/forms/Switch.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { WordsField } from '#ui/forms/WordsField.tsx';
import { toast } from '#ui/overlays/toast.tsx';
import { people } from './samples.ts';

/**
 * Fields with `value` and a change handler are driven from the states below, while those with
 * `defaultValue` or `defaultChecked` just start there and then keep their own. The disabled field
 * has a `value` without a handler, which React accepts without a warning because it is also
 * `readOnly`.
 */
export function Forms() {
  // The sample has 43 characters, which leaves 237 of the 280 that the text area allows.
  const [text, setText] = useState('Cerco un gruppo che ami le cose fatte bene.');
  // A single string with commas, not an array. The second entry has 27 characters, more than the
  // 24 passed as `longest`; the first has 13.
  const [words, setWords] = useState('Saldatura TIG, Lettura del disegno tecnico');
  // Kept as text, not as a number, so that a half-typed or emptied amount stays just as it was
  // written.
  const [pay, setPay] = useState('1500');
  const [query, setQuery] = useState('');
  // The type is spelled out because 'worker' alone would be widened to `string`, and the choices
  // could then hold a value that doesn't exist.
  const [role, setRole] = useState<'worker' | 'company'>('worker');
  // Made anew at every render from the current query, then used for all names. The results are
  // derived, so there is no second state that could lag behind what was typed.
  const finds = finderOf(query);
  const found = people.filter(({ name }) => finds(name));
  return (
    <>
      <SearchField
        label="Cerca persone"
        placeholder="Cerca persone, prova “gi”"
        value={query}
        onValueChange={setQuery}
        results={found.map((person) => ({
          key: person.name,
          content: (
            <>
              <Avatar name={person.name} size={36} />
              <span className="truncate">{person.name}</span>
            </>
          ),
          // Picking changes the query and nothing else; the results follow at the next render,
          // filtered by the full name.
          onPick: () => setQuery(person.name),
        }))}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label="Nome" placeholder="Come ti chiami" autoComplete="name" />
        <Field
          label="Email"
          type="email"
          icon={MailIcon}
          defaultValue="giulia@"
          error="Manca la parte dopo la chiocciola."
        />
        <Field label="Password" type="password" hint="Almeno 12 caratteri." />
        <AmountField
          label="Retribuzione"
          end="€"
          value={pay}
          onChange={({ target }) => setPay(target.value)}
        />
        <Select label="Contratto" defaultValue="2">
          <option value="1">Tempo determinato</option>
          <option value="2">Tempo indeterminato</option>
        </Select>
        <Field label="Codice fiscale" disabled value="FRRGLI90A41A944X" readOnly />
      </div>
      <WordsField
        label="Competenze"
        longest={24}
        value={words}
        onChange={(event) => setWords(event.target.value)}
      />
      <TextArea
        label="Presentazione"
        value={text}
        maxLength={280}
        counter
        hint="La vede chi apre il tuo profilo."
        onChange={(event) => setText(event.target.value)}
      />
      <ChoiceCards
        label="Chi sei?"
        value={role}
        onValueChange={setRole}
        className="sm:grid-cols-2"
        choices={[
          {
            value: 'worker',
            icon: PersonIcon,
            title: 'Lavoratore',
            text: 'Cerco lavoro o nuovi contatti.',
          },
          {
            value: 'company',
            icon: CompanyIcon,
            title: 'Azienda',
            text: 'Cerco persone e collaborazioni.',
          },
        ]}
      />
      <div>
        <Check label="Accetto i termini del servizio" hint="Puoi rileggerli quando vuoi." />
        <Check label="Ricevi le novità per email" defaultChecked />
        <Check label="Non modificabile" disabled />
        <Switch label="Profilo pubblico" hint="Chiunque può trovarti." defaultChecked />
        <Switch label="Notifiche sonore" />
        <Switch label="Salvataggio in corso" busy />
      </div>
      <FileButton
        accept="image/*"
        multiple
        className="self-start"
        onFiles={(files) => toast.success(`File scelti: ${files.length}`)}
      >
        Carica foto
      </FileButton>
    </>
  );
}
