/*
 * Edits the configuration of the CV to be generated: version name, template, contact details and
 * sections. It keeps no state of its own: values come from the model, and each change hands
 * setConfig a whole new configuration, or setTitle a new name. The hints beside the boxes are
 * worked out from model.cvProfile, so they follow the profile and not what is ticked.
 */
import { Button } from '#ui/commands/Button.tsx';
import { PercentBar } from '#ui/figures/PercentBar.tsx';
import { Check } from '#ui/forms/Check.tsx';
import { ChoiceCards } from '#ui/forms/ChoiceCards.tsx';
import { Field } from '#ui/forms/Field.tsx';
import { JobsIcon } from '#ui/icons.ts';
import { Card } from '#ui/surfaces/Card.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import {
  type CvContact,
  type CvSection,
  cvTemplates,
  SECTION_OPTIONS,
} from '../templates/cv.records.ts';
import { maxCvTitle } from './cvDocument.records.ts';
import type { StudioProfile } from './cvDrawing.adapter.ts';
import type { CvTailoringExplanation } from './tailoring.records.ts';
import type { CvStudioModel } from './useCvStudio.ts';

/**
 * Each entry holds the key in the contact options, the label and a test on the profile, of which
 * just the truthiness counts. The location is satisfied by a city alone, and the photo by any of
 * three fields. A failed test changes the hint, but the box can still be ticked.
 */
const contactChoices: [keyof CvContact, string, (of: StudioProfile) => unknown][] = [
  ['email', 'Email', (of) => of.email],
  ['phone', 'Telefono', (of) => of.phone],
  ['location', 'Località', (of) => of.location || of.city],
  [
    'photo',
    'Foto profilo',
    (of) => of.profile_image_asset_id || of.profile_image || of.profile_image_url,
  ],
];

/**
 * Built once when the module loads, as nothing here depends on the profile. The colour parts are
 * joined by spaces, so [10, 20, 30] becomes rgb(10 20 30).
 */
const templateChoices = cvTemplates.map(({ key, label, description, rgb }) => ({
  value: key,
  text: description,
  title: (
    <span className="flex items-center gap-2">
      <span className="size-3.5 rounded-full" style={{ background: `rgb(${rgb.join(' ')})` }} />
      {label}
    </span>
  ),
}));

export function CvSettings(props: { model: CvStudioModel; onOpenExperience(): void }) {
  const { model, onOpenExperience } = props;
  const { config, setConfig, tailoring } = model;
  const { sections, contact } = config;
  // A ticked section goes to the end, so the array keeps the order of ticking: from ['a', 'b'],
  // unticking 'a' and ticking it again gives ['b', 'a'].
  const include = (key: CvSection, isOn: boolean) =>
    setConfig({
      ...config,
      sections: isOn ? [...sections, key] : sections.filter((one) => one !== key),
    });

  // Disabling the fieldset disables the native controls inside it, so configLocked needs no check
  // per field. A name of blanks counts as empty and shows the error. A section without data is
  // disabled as well as hinted, yet it still shows as checked if the configuration lists it.
  return (
    <fieldset disabled={model.configLocked} className="flex min-w-0 flex-col gap-5">
      {tailoring && <Tailoring tailoring={tailoring} />}
      <Card>
        <PercentBar label="Completezza CV selezionato" value={model.completeness} />
      </Card>
      <Field
        label="Nome versione"
        maxLength={maxCvTitle}
        error={!model.title.trim() && 'Compila questo campo'}
        value={model.title}
        onChange={(event) => model.setTitle(event.target.value)}
      />
      <ChoiceCards
        label="Modello"
        value={config.template}
        onValueChange={(template) => setConfig({ ...config, template })}
        choices={templateChoices}
        className="sm:grid-cols-3"
      />
      <section>
        <h3 className="font-semibold">Dati personali</h3>
        <div className="grid grid-cols-2 gap-x-4">
          {contactChoices.map(([key, label, isThere]) => (
            <Check
              key={key}
              label={label}
              hint={isThere(model.cvProfile) ? undefined : 'Dati mancanti'}
              checked={contact[key]}
              onCheckedChange={(isOn) =>
                setConfig({ ...config, contact: { ...contact, [key]: isOn } })
              }
            />
          ))}
        </div>
      </section>
      <section>
        <div className="flex items-center justify-between gap-3">
          <h3 className="font-semibold">Sezioni incluse</h3>
          <Button size="sm" onClick={onOpenExperience}>
            Gestisci percorso
          </Button>
        </div>
        <div className="grid gap-x-4 sm:grid-cols-2">
          {SECTION_OPTIONS.map(({ key, label, isAvailable }) => (
            <Check
              key={key}
              label={label}
              hint={isAvailable(model.cvProfile) ? 'Disponibile nel profilo' : 'Dati mancanti'}
              disabled={!isAvailable(model.cvProfile)}
              checked={sections.includes(key)}
              onCheckedChange={(isOn) => include(key, isOn)}
            />
          ))}
        </div>
      </section>
    </fieldset>
  );
}

/**
 * The two last lines are decided separately. With no required skills the text says that the order
 * stays; with required skills of which none is relevant, neither line appears.
 */
function Tailoring({ tailoring }: { tailoring: CvTailoringExplanation }) {
  const { job_title, relevant_skills, required_skills } = tailoring;
  return (
    <Note icon={JobsIcon}>
      <div className="flex flex-col gap-1">
        <p className="text-xs">Versione per questa opportunità</p>
        <p className="font-semibold">{job_title}</p>
        <p>
          Vengono portati in alto solo contenuti già presenti che citano le competenze richieste.
          Tutti gli altri dati restano nel CV e nulla viene inventato.
        </p>
        {relevant_skills.length > 0 && <p>Competenze in evidenza: {relevant_skills.join(', ')}</p>}
        {required_skills.length === 0 && (
          <p>L’annuncio non indica competenze strutturate: l’ordine originale resta invariato.</p>
        )}
      </div>
    </Note>
  );
}
