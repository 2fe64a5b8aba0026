/*
 * Lets a worker choose who sees the profile sections of one panel and saves the resulting changes.
 * The saved visibility, once normalised, is the baseline, and the edits live in a kept form that
 * starts from it. The difference between the two feeds both the save and the decision to ask for a
 * confirmation. The cards around the selectors only inform or link elsewhere: none of them touches
 * the form.
 */
import { keptForms } from '#core/data/keptForms.ts';
import { spotifySettingsPath } from '#core/routing/paths.ts';
import { normalizeSectionVisibility } from '#features/profile/page/audiences.records.ts';
import { Button } from '#ui/commands/Button.tsx';
import { useKeptForm } from '#ui/forms/useKeptForm.ts';
import { MailIcon, MusicIcon, NewsIcon, PublicIcon } from '#ui/icons.ts';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import type { OwnerVisit } from '../owner/owner.records.ts';
import type { WorkerEditor } from '../owner/useWorkerEditorData.ts';
import {
  SectionVisibilitySelector,
  VisibilityInfoCard,
} from '#features/profile/sharing/SectionVisibilitySelector.tsx';
import { SharingSheet } from '#features/profile/sharing/SharingSheet.tsx';
import {
  sectionsOfPanel,
  type SharingPanel,
  visibilityPanelChanges,
  visibilityPanels,
  widensAudience,
} from '#features/profile/sharing/visibility.records.ts';

/**
 * The sheet gets this text only on the 'publication' panel and only while the changes widen an
 * audience. Narrowing one, or editing 'privacy' or 'preferences', passes false instead.
 */
const confirmation =
  'Confermo il nuovo pubblico delle sezioni selezionate. Anche le informazioni già presenti potranno diventare visibili, rispettando le altre scelte di riservatezza.';

interface WorkerSharingSheetProps {
  editor: WorkerEditor;
  visit: OwnerVisit;
  panel: SharingPanel;
}

export function WorkerSharingSheet({ editor, visit, panel }: WorkerSharingSheetProps) {
  const { profile } = visit;
  // Profile id and panel are both in the key, so a draft made in 'privacy' does not turn up in
  // 'publication' or on another profile.
  const key = `worker-sharing ${profile.id} ${panel}`;
  // The same normalised value starts the form and serves as the reference for the changes, so both
  // sides of the comparison have the same shape.
  const baseline = normalizeSectionVisibility(profile.visibility);
  const form = useKeptForm(key, baseline);
  // Worked out again on each render, so the request for confirmation comes and goes as the
  // selectors move, and saving sends what the latest render compared.
  const changes = visibilityPanelChanges(panel, baseline, form.values);
  return (
    <SharingSheet
      {...visibilityPanels[panel]}
      editor={editor}
      form={form}
      confirmation={panel === 'publication' && widensAudience(changes, baseline) && confirmation}
      onSave={() => editor.save({ visibility: changes })}
      onClose={() => {
        // This must be the key given to `useKeptForm`, or the call would close a form other than
        // the one edited here. It runs before the visit is told to close.
        keptForms.close(key);
        visit.onClose();
      }}
    >
      {panel === 'publication' && <PresentationCard profile={profile} />}
      {sectionsOfPanel(panel).map((section) => (
        <SectionVisibilitySelector
          key={section.key}
          section={section}
          value={form.values[section.key]}
          onChange={(name, level) => form.change({ [name]: level })}
        />
      ))}
      {panel === 'publication' && <ContentCard />}
      {panel === 'privacy' && <ContactsCard profile={profile} />}
      {panel === 'preferences' && <MusicCard />}
    </SharingSheet>
  );
}

/**
 * Both notes test for exactly false, so a flag that is null or undefined shows nothing. They are
 * independent: a reserved profile that is also off the web shows both.
 */
function PresentationCard({ profile }: { profile: EditorProfile }) {
  return (
    <VisibilityInfoCard icon={PublicIcon} title="La tua presentazione professionale">
      <p>
        Scegli cosa condividere con tutti o soltanto con i tuoi collegamenti. Le preferenze salvate
        restano valide finché non le cambi e confermi.
      </p>
      {profile.is_public === false && (
        <p>
          Il profilo è riservato: la visibilità delle singole sezioni non rende pubblico l’intero
          profilo.
        </p>
      )}
      {profile.web_public === false && (
        <p>Il profilo non è visibile tramite il link pubblico web.</p>
      )}
    </VisibilityInfoCard>
  );
}

function ContentCard() {
  return (
    <VisibilityInfoCard icon={NewsIcon} title="Post, Stories, Reel e recensioni">
      <p>
        Scegli il pubblico di ogni Post durante la creazione. I Post già pubblicati mantengono il
        proprio pubblico: per cambiarlo, apri il singolo Post e premi «Salva visibilità».
      </p>
      <p>
        Per le Stories scegli il pubblico durante la pubblicazione; restano anche riservate ai
        collegamenti accettati. I Reel sono sempre pubblici: se il profilo è riservato, li vedono
        soltanto i tuoi collegamenti.
      </p>
      <p>
        Le recensioni ricevute restano consultabili nella tua area Recensioni; la loro pubblicazione
        esterna non è attiva.
      </p>
    </VisibilityInfoCard>
  );
}

/**
 * Each pair is a member of the profile and its label, in the order of display. `as const` keeps
 * the names literal, so the compiler can check `profile[name]` against `EditorProfile`.
 */
const contacts = [
  ['email', 'Email'],
  ['pec', 'PEC'],
  ['phone', 'Cellulare'],
  ['landline_phone', 'Telefono fisso'],
  ['contact_notes', 'Note di contatto'],
] as const;

/**
 * The values are read from the saved profile, not from the form. An empty text counts as absent
 * because of `||`, so a contact that was cleared reads 'Non inserito', and `whitespace-pre-line`
 * keeps the line breaks of the notes.
 */
function ContactsCard({ profile }: { profile: EditorProfile }) {
  return (
    <VisibilityInfoCard icon={MailIcon} title="Recapiti inclusi nella scelta">
      <p>
        La visibilità dei recapiti riguarda insieme questi dati. Controllali prima di condividerli.
      </p>
      <dl className="flex flex-col gap-2">
        {contacts.map(([name, label]) => (
          <div key={name}>
            <dt className="text-xs">{label}</dt>
            <dd className="wrap-anywhere whitespace-pre-line text-text">
              {profile[name] || 'Non inserito'}
            </dd>
          </div>
        ))}
      </dl>
      <p>
        Documenti fiscali, dati identificativi, conversazioni e candidature non vengono pubblicati
        con queste scelte.
      </p>
    </VisibilityInfoCard>
  );
}

/**
 * There is no switch here: the button only leads to the Spotify settings, while the panel's own
 * choices stay in the selectors above.
 */
function MusicCard() {
  return (
    <VisibilityInfoCard icon={MusicIcon} title="Spotify">
      <p>
        Scegli se mostrare i tuoi ascolti e gestisci il collegamento nelle impostazioni Spotify.
        Aprirle non modifica il consenso o la visibilità.
      </p>
      <Button variant="outline" className="self-start" to={spotifySettingsPath}>
        Gestisci Spotify
      </Button>
    </VisibilityInfoCard>
  );
}
