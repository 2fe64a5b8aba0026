/*
 * Shows one panel of a company's sharing choices in a sheet and saves how they differ from the
 * stored ones. The panels write into one kept form, and at each render its values are compared
 * anew with the company as it is then. That difference is what gets saved, and for the publication
 * panel it also decides whether the person must confirm first. Nothing is sent while the choices
 * are being made.
 */
import { keptForms } from '#core/data/keptForms.ts';
import { spotifySettingsPath } from '#core/routing/paths.ts';
import {
  SectionVisibilitySelector,
  VisibilityInfoCard,
} from '#features/profile/sharing/SectionVisibilitySelector.tsx';
import { SharingSheet } from '#features/profile/sharing/SharingSheet.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { Switch } from '#ui/forms/Switch.tsx';
import { type KeptFormState, useKeptForm } from '#ui/forms/useKeptForm.ts';
import { MailIcon, MusicIcon } from '#ui/icons.ts';
import type { ManagedCompany } from '../owner/management.records.ts';
import type { CompanyEditor } from '../owner/useCompanyEditor.ts';
import { normalizeProfileLayout } from './profileLayout.records.ts';
import { PublicationPanel } from './PublicationPanel.tsx';
import {
  type CompanySharingPanelKey,
  companySharingPanels,
  diffCompanySharing,
  inboundPreferences,
  sectionsOf,
  type SharingChoices,
  sharingChoicesOf,
  widensCompanyAudience,
} from './sharing.records.ts';

/**
 * Passed to the sheet only from the publication panel, and only when `widensCompanyAudience` holds
 * for the difference. In other cases the sheet gets `false` and has no text to confirm.
 */
const confirmation =
  'Confermo le sezioni da pubblicare. Ho considerato anche i contenuti già pubblicati che potranno diventare visibili. Le bozze e i contenuti riservati restano protetti.';

interface SheetProps {
  company: ManagedCompany;
  editor: CompanyEditor;
  panel: CompanySharingPanelKey;
  onPersonalize(): void;
  onClose(): void;
}

/**
 * The choices of all panels in one shape, so each panel takes the same form and changes just the
 * names it shows.
 */
type Form = KeptFormState<SharingChoices>;

export function CompanySharingSheet({
  company,
  editor,
  panel,
  onPersonalize,
  onClose,
}: SheetProps) {
  // The panel is part of the key, so unsaved choices of one panel do not turn up in another. The
  // same key must be used to close the form.
  const key = `${editor.formKey} ${panel}`;
  const stored = sharingChoicesOf(company);
  const form = useKeptForm(key, stored);
  // The panel goes along because the form holds the choices of the others too.
  const diff = diffCompanySharing(panel, stored, form.values);
  return (
    <SharingSheet
      {...companySharingPanels[panel]}
      closeLabel="Chiudi privacy"
      {...{ editor, form }}
      confirmation={panel === 'publication' && widensCompanyAudience(diff) && confirmation}
      onSave={() => editor.save(diff)}
      onClose={() => {
        // A kept form outlives the component that shows it. Without this, choices given up by
        // closing would be back when the panel is opened again.
        keptForms.close(key);
        onClose();
      }}
    >
      {panel === 'publication' && (
        <PublicationPanel
          form={form}
          hiddenCards={normalizeProfileLayout(company.profile_layout).hidden}
          onPersonalize={onPersonalize}
        />
      )}
      {panel === 'privacy' && <PrivacyPanel form={form} company={company} />}
      {panel === 'preferences' && <PreferencesPanel form={form} />}
    </SharingSheet>
  );
}

/**
 * Each selector reports the name of the choice together with its audience, and only that name is
 * changed in the form. The contacts below are there to be checked: they come from the company and
 * not from the form, so they show what is stored and cannot be edited here.
 */
function PrivacyPanel({ form, company }: { form: Form; company: ManagedCompany }) {
  // With `||` an empty string gets the placeholder just as null does. The two texts differ because
  // each agrees with the gender of its Italian label.
  const contacts = [
    ['Email', company.email || 'Non inserita'],
    ['Telefono', company.phone || 'Non inserito'],
  ];
  return (
    <>
      {sectionsOf('privacy').map((section) => (
        <SectionVisibilitySelector
          key={section.key}
          section={section}
          value={form.values[section.key]}
          onChange={(name, audience) => form.change({ [name]: audience })}
        />
      ))}
      <VisibilityInfoCard icon={MailIcon} title="I recapiti che stai condividendo">
        <p>
          Controlla questi dati prima di renderli pubblici: l’email potrebbe coincidere con quella
          personale usata alla registrazione.
        </p>
        {contacts.map(([label, value]) => (
          <dl key={label}>
            <dt className="text-xs">{label}</dt>
            <dd className="wrap-anywhere text-text">{value}</dd>
          </dl>
        ))}
        <p>
          Documenti fiscali, candidature, conversazioni e dati interni non fanno parte della vetrina
          pubblica.
        </p>
      </VisibilityInfoCard>
    </>
  );
}

/**
 * The Spotify card only leads to another page and leaves the form alone. The switches below it
 * change one name each, and like all choices here they take effect with the save of the sheet, not
 * at the click.
 */
function PreferencesPanel({ form }: { form: Form }) {
  return (
    <>
      <VisibilityInfoCard icon={MusicIcon} title="Spotify">
        <p>
          Collegamento e consenso si gestiscono nelle impostazioni Spotify. Aprirle non cambia le
          tue preferenze.
        </p>
        <p>Gli ascolti pubblici del profilo aziendale non sono attivi.</p>
        <Button variant="outline" className="self-start" to={spotifySettingsPath}>
          Gestisci Spotify
        </Button>
      </VisibilityInfoCard>
      <section className="rounded-lg border border-line bg-surface p-3 pb-1">
        <h3 className="font-semibold">Proposte che vuoi ricevere</h3>
        <p className="text-muted">
          Scegli quali contatti professionali accettare dal profilo pubblico.
        </p>
        {inboundPreferences.map(([name, label]) => (
          <Switch
            key={name}
            label={label}
            checked={form.values[name]}
            onCheckedChange={(isOn) => form.change({ [name]: isOn })}
          />
        ))}
      </section>
    </>
  );
}
