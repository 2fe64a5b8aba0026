/*
 * The sections for identity, education, contacts and links. Each one draws fields bound by name to
 * the form it receives and keeps nothing itself, so switching section loses no value through these
 * components. Labels and keys come from shared tables where they exist, and the limits on length
 * are set on the inputs here.
 */
import type { ReactNode } from 'react';
import {
  educationLevelLabels,
  socialLinkLabels,
} from '#features/worker-profile/sections/sections.records.ts';
import { LinkField } from '#features/profile/owner/LinkField.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { WordsField } from '#ui/forms/WordsField.tsx';
import { Select } from '#ui/forms/Select.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { Intro, Options, type SectionProps } from './controls.tsx';
import { modeChoice, professionalModes, socialKeys } from './formValues.records.ts';

/**
 * The alias block comes ready made, since its refusal and handlers belong to the editor and not to
 * `form.field`.
 */
export function BasicSection({ form, alias }: SectionProps & { alias: ReactNode }) {
  // `bio.length` counts UTF-16 units, so one emoji can use two of the 1200. The current values
  // also go to `modeChoice`, because picking a mode may change more than the mode: from `worker`
  // to `freelance` it also opens the profile to contracts and adds an engagement type.
  const { values } = form;
  return (
    <>
      <Field
        label="Nome e cognome"
        placeholder="Come vuoi essere riconosciuto"
        autoComplete="name"
        maxLength={120}
        {...form.field('full_name')}
      />
      {alias}
      <Field
        label="Professione o ruolo principale"
        placeholder="Es. Muratore, sviluppatore web, cameriere..."
        maxLength={200}
        {...form.field('job_title')}
      />
      <div className="flex flex-col gap-1.5">
        <TextArea
          label="Presentazione professionale"
          placeholder="Racconta cosa fai e come lavori..."
          rows={4}
          maxLength={1200}
          {...form.field('bio')}
        />
        <p className="text-right text-xs text-muted tabular-nums">
          {values.bio.length}/1200 caratteri
        </p>
      </div>
      <Intro title="Come vuoi presentarti">
        Scegli la dicitura pubblica più adatta: i contenuti, i collegamenti e le recensioni restano
        invariati.
      </Intro>
      <ChoiceCards
        hideLabel
        label="Come vuoi presentarti"
        choices={professionalModes}
        value={values.professional_mode}
        onValueChange={(mode) => form.change(modeChoice(values, mode))}
      />
    </>
  );
}

/**
 * The empty key comes first among the levels, so a profile without one has an option to show, and
 * a chosen level can be cleared again. The fields of work are edited as one text and become a list
 * only in the section patch.
 */
export function EducationSection({ form }: SectionProps) {
  return (
    <>
      <WordsField
        label="Ambiti professionali"
        placeholder="Es. Edilizia, Design, Tecnologia"
        hint="Separa gli ambiti con una virgola."
        longest={200}
        most={30}
        {...form.field('categories_text')}
      />
      <Select label="Livello di formazione" {...form.field('education_level')}>
        <Options of={{ '': 'Non specificato', ...educationLevelLabels }} />
      </Select>
    </>
  );
}

/**
 * Each row holds field name, label, input type and placeholder, in the order the destructuring
 * below expects. `as const` keeps the names literal, which `form.field` and the form's keys rely
 * on.
 */
const contactInputs = [
  ['email', 'Email professionale', 'email', 'nome@esempio.it'],
  ['pec', 'PEC', 'email', 'nome@pec.esempio.it'],
  ['phone', 'Cellulare', 'tel', '+39...'],
  ['landline_phone', 'Telefono fisso', 'tel', '02...'],
] as const;

/**
 * The notes stand apart from the table because they need a text area and a longer limit, 4000
 * against 200.
 */
export function ContactsSection({ form }: SectionProps) {
  return (
    <>
      <Intro title="Recapiti professionali">
        Inserisci solo i recapiti che vuoi usare per opportunità e collaborazioni professionali.
      </Intro>
      {contactInputs.map(([name, label, type, placeholder]) => (
        <Field key={name} {...{ label, type, placeholder }} maxLength={200} {...form.field(name)} />
      ))}
      <TextArea
        label="Altre informazioni di contatto"
        placeholder="Es. Orari preferiti, interno telefonico o modalità di contatto"
        maxLength={4000}
        {...form.field('contact_notes')}
      />
    </>
  );
}

/**
 * `edited` asks whether the key is among the changes, not whether its value is truthy, so a link
 * cleared to an empty text still counts as edited. The order of the fields is that of
 * `socialLinkLabels`.
 */
export function SocialSection({ form }: SectionProps) {
  return (
    <>
      <Intro title="Link e social" />
      {socialKeys.map((name) => (
        <LinkField
          key={name}
          kind={name}
          of="worker"
          edited={name in form.changes}
          label={socialLinkLabels[name]}
          placeholder={name === 'website' ? 'https://www.esempio.it' : `URL ${name}`}
          {...form.field(name)}
        />
      ))}
    </>
  );
}
