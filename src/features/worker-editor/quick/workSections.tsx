/*
 * Lays out the fields of the goals, Flash and availability sections of the quick editor. The
 * components keep no state and neither load nor save: they are given the form, text fields take
 * their bindings from form.field, and chips and switches get the form together with a field name.
 * A field name used here therefore has to exist among the form values.
 */
import {
  engagementTypeLabels,
  workModeLabels,
} from '#features/worker-profile/hero/offers.records.ts';
import { Field } from '#ui/forms/Field.tsx';
import { WordsField } from '#ui/forms/WordsField.tsx';
import { TextArea } from '#ui/forms/TextArea.tsx';
import { ChipGroup, Intro, type SectionProps, SettingSwitch, SuffixInput } from './controls.tsx';

/**
 * The options come from the label records, so an engagement type or work mode is offered here once
 * it has a label there. GoalsSection places both groups as part of its own fields, and the export
 * lets another section show the same chips over the same form fields.
 */
export function EngagementChips({ form }: SectionProps) {
  return (
    <>
      <ChipGroup
        form={form}
        name="engagement_types"
        label="Rapporti professionali cercati"
        options={engagementTypeLabels}
      />
      <ChipGroup
        form={form}
        name="work_modes"
        label="Modalità di lavoro"
        options={workModeLabels}
        columns
      />
    </>
  );
}

/**
 * The sectors are edited as one text, interest_sectors_text, in which a comma separates the
 * entries: 'Logistica, Turismo' stands for two. In each field the spread of form.field comes after
 * the literal props, so a prop that it returns under the same name would win over the one written
 * here.
 */
export function GoalsSection({ form }: SectionProps) {
  return (
    <>
      <p className="text-muted">Racconta dove vuoi arrivare e quale valore puoi offrire.</p>
      <Field
        label="Lavoro desiderato"
        placeholder="Es. Responsabile di magazzino"
        maxLength={200}
        {...form.field('desired_role')}
      />
      <TextArea
        label="Obiettivo professionale"
        placeholder="Descrivi il percorso o il risultato professionale che vuoi raggiungere."
        rows={4}
        maxLength={4000}
        {...form.field('professional_goal')}
      />
      <TextArea
        label="Cosa posso offrire"
        placeholder="Competenze, approccio e valore concreto che puoi portare."
        rows={4}
        maxLength={4000}
        {...form.field('value_proposition')}
      />
      <WordsField
        label="Settori di interesse"
        placeholder="Es. Logistica, Tecnologia, Turismo"
        hint="Separa i settori con una virgola."
        longest={200}
        most={20}
        {...form.field('interest_sectors_text')}
      />
      <EngagementChips form={form} />
      <SettingSwitch
        form={form}
        name="willing_to_relocate"
        label="Disponibile al trasferimento"
        hint="Valuto opportunità che richiedono di cambiare città"
      />
    </>
  );
}

/**
 * Its category, place, rate and distance fields are separate from those of the main career, so
 * editing them leaves the contract preferences as they are.
 */
export function FlashSection({ form }: SectionProps) {
  // These two are read only to word the units. Number() makes '1' and '01' equal to 1, which gives
  // 'anno' and 'giorno'; '0', '2' and text that is no number, which becomes NaN, give the plural.
  const { flash_experience_years: years, flash_notice_days: days } = form.values;
  return (
    <>
      <Intro title="Profilo lavori Flash">
        Descrivi soltanto le attività rapide che vuoi offrire, separate dalla tua carriera
        principale.
      </Intro>
      <SettingSwitch
        form={form}
        name="available_for_flash"
        label="Disponibile per lavori Flash"
        hint="Mostra nella strip che accetti incarichi rapidi"
      />
      <WordsField
        label="Attività o categorie Flash"
        placeholder="Es. Tecnico condizionatori, manutenzione"
        hint="Separa le attività con una virgola."
        longest={200}
        most={20}
        {...form.field('flash_categories_text')}
      />
      <Field
        label="Zona Flash"
        placeholder="Es. Milano e provincia"
        maxLength={200}
        {...form.field('flash_location')}
      />
      <div className="grid grid-cols-2 items-start gap-x-3 gap-y-4">
        <SuffixInput
          label="Esperienza Flash"
          unit={Number(years) === 1 ? 'anno' : 'anni'}
          {...form.field('flash_experience_years')}
        />
        <SuffixInput
          label="Tariffa minima Flash"
          unit="€/ora"
          {...form.field('flash_hourly_rate')}
        />
        <SuffixInput
          label="Preavviso Flash"
          unit={Number(days) === 1 ? 'giorno' : 'giorni'}
          {...form.field('flash_notice_days')}
        />
        <SuffixInput
          label="Distanza massima Flash"
          unit="km"
          {...form.field('flash_max_distance_km')}
        />
      </div>
    </>
  );
}

/**
 * Each row holds a field name, a label and a hint, and the rows appear in this order. The first
 * three decide who can see the profile and its photo, the last three tell which work is welcome.
 * `as const` keeps every name a literal type instead of a plain string, so that it can be checked
 * against the names that SettingSwitch accepts.
 */
const availabilitySwitches = [
  [
    'is_public',
    'Visibile nella community',
    'Mostra il profilo professionale alle persone che usano Quillorant. Contatti e documenti mantengono le loro autorizzazioni.',
  ],
  [
    'professional_avatar_visible',
    'Foto professionale nella community',
    'Consenti di mostrare la foto nei Post e nella community quando il profilo è visibile. Non pubblica contatti o documenti.',
  ],
  [
    'web_public',
    'Profilo pubblico sul web',
    'Consenti l’accesso al profilo pubblico senza entrare nell’app. La visibilità sui motori di ricerca segue i loro tempi di aggiornamento.',
  ],
  ['available', 'Disponibile subito', 'Mostra disponibilità generale per opportunità immediate'],
  ['available_contract', 'Aperto a collaborazioni', 'Accetta proposte continuative o a progetto'],
  [
    'available_for_opportunities',
    'Valuta opportunità',
    'Consenti alle aziende di proporti nuove opportunità',
  ],
] as const;

/**
 * The field name doubles as the React key, so it may occur only once in the table. A new row is
 * enough to show another switch, but its field must also be known to the form values and to the
 * patch of the section, or the choice is not saved.
 */
export function AvailabilitySection({ form }: SectionProps) {
  return (
    <div className="-mt-2 divide-y divide-line">
      {availabilitySwitches.map(([name, label, hint]) => (
        <SettingSwitch key={name} {...{ form, name, label, hint }} />
      ))}
    </div>
  );
}
