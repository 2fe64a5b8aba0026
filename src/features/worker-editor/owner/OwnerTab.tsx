/*
 * Fills the area under the tabs of the owner's profile by handing the shared tab content its data,
 * edit callbacks and ready-made nodes. List items lose their addresses on the way in, so files are
 * reached through the section editors. Every edit button goes through `selectSection` of the
 * visit, while inline changes go straight to the editor's save. Agenda and activity come from the
 * optional parts of the runtime, with an empty card in their place where nothing is supplied.
 */
import type { ReactNode } from 'react';
import type { RenderDocuments } from '#features/worker-profile/sections/DocumentButtons.tsx';
import type { ImageReader } from '#features/worker-profile/sections/Portfolio.tsx';
import { ProfileTabContent } from '#features/worker-profile/tabs/ProfileTabContent.tsx';
import { Button } from '#ui/commands/Button.tsx';
import {
  AgendaIcon,
  DocumentIcon,
  type Icon,
  NewsIcon,
  SendIcon,
  VerifiedIcon,
} from '#ui/icons.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ActionTile } from '#ui/surfaces/ActionTile.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import type { EditorProfile } from '../adapter/editorProfile.records.ts';
import type { OwnerDialog, OwnerVisit, WorkerOwnerRuntime } from './owner.records.ts';
import type { WorkerEditor } from './useWorkerEditorData.ts';

interface OwnerTabProps {
  runtime: WorkerOwnerRuntime;
  editor: WorkerEditor;
  visit: OwnerVisit;
  tab: string;
  imageReader: ImageReader;
  open(dialog: OwnerDialog): void;
}

/** The owner's files open through their editor, never by an address that a record holds. */
const withoutAddresses = <T extends object>(items: readonly T[] = []) =>
  items.map((item) => ({ ...item, image_url: '', file_url: '', file_urls: [] }));

/**
 * A missing education, certification or portfolio list becomes an empty one through the default of
 * `withoutAddresses`; the other three lists pass as they are.
 */
const sectionsOf = (profile: EditorProfile) => ({
  technical_skills: profile.technical_skills,
  languages: profile.languages,
  work_experiences: profile.work_experiences,
  education: withoutAddresses(profile.education),
  certifications: withoutAddresses(profile.certifications),
  portfolio: withoutAddresses(profile.portfolio_items),
});

/** What stands under the tabs of one's own profile. */
export function OwnerTab({ runtime, editor, visit, tab, imageReader, open }: OwnerTabProps) {
  const { profile, selectSection } = visit;
  const { parts = {}, onOpenAgenda } = runtime;
  const editList = (list: string) => selectSection(`structured:${list}`);

  // Counts asset ids, which survive `withoutAddresses`: two ids give "Apri documenti (2)", while
  // none or a missing list gives `false` and so no button.
  const renderDocuments: RenderDocuments = ({ file_asset_ids: ids = [] }, list) =>
    ids.length > 0 && (
      <Button
        variant="outline"
        icon={DocumentIcon}
        className="w-full"
        onClick={() => editList(list)}
      >
        Apri documenti ({ids.length})
      </Button>
    );
  // Kept as a function so that the part is called only while its tab is the current one. The `??`
  // also brings the empty card when a part returns null.
  const agenda = () =>
    parts.agenda?.(visit) ?? (
      <Absent icon={AgendaIcon} title="Anteprima dell’agenda non disponibile">
        {onOpenAgenda && <Button onClick={onOpenAgenda}>Apri agenda</Button>}
      </Absent>
    );
  const activity = () =>
    parts.activity?.(visit) ?? <Absent icon={NewsIcon} title="Attività non disponibile" />;
  // The part is only tested for presence here. The tiles ask for the dialog with the matching
  // kind, and wait while a save is running.
  const endorsements = parts.endorsements && (
    <div className="grid grid-cols-2 gap-3">
      <ActionTile
        icon={VerifiedIcon}
        title="Conferme ricevute"
        text="Le competenze riconosciute dai tuoi collegamenti"
        disabled={editor.saving}
        onClick={() => open({ kind: 'endorsements', of: 'incoming' })}
      />
      <ActionTile
        icon={SendIcon}
        title="Conferme inviate"
        text="I riconoscimenti che hai dato agli altri"
        disabled={editor.saving}
        onClick={() => open({ kind: 'endorsements', of: 'authored' })}
      />
    </div>
  );

  return (
    <ProfileTabContent
      isOwner
      viewMode="owner"
      activeTab={tab}
      profile={profile}
      editableProfile={profile}
      sections={sectionsOf(profile)}
      presentationActive={visit.active}
      imageReader={{ ...imageReader, enabled: tab === 'experience' }}
      onEditGoals={() => selectSection('goals')}
      onEditSection={editList}
      onSaveInline={(change) =>
        editor.saveInPlace(({ profile: latest }) => {
          // The change is computed from the profile the editor hands over at save time, not from
          // the one this render closed over. A falsy result is passed on without being wrapped as
          // a patch.
          const patch = change(latest);
          return patch && { patch };
        })
      }
      renderDocuments={renderDocuments}
      referencesContent={endorsements}
      agendaContent={tab === 'agenda' && agenda()}
      activityContent={tab === 'activity' && activity()}
    />
  );
}

function Absent({ icon, title, children }: { icon: Icon; title: string; children?: ReactNode }) {
  return (
    <Card flush>
      <Empty icon={icon} title={title} action={children} />
    </Card>
  );
}
