/*
 * Joins the studio controller, the CV drawing and the form state into one model for the studio
 * screen. The profile is put newest first, then reordered if there is a job, and that one result
 * feeds the section choice and the drawn file. Saves and changes to versions go through the
 * controller, whose snapshot comes back as state, while sharing draws a file and hands it out
 * directly. An uncertain command locks the choices until its outcome is known.
 */
import { useEffect, useMemo, useState } from 'react';
import { isTooLong } from '#core/data/textLength.ts';
import { useController } from '#core/hooks/useController.ts';
import { useNetworkBack } from '#core/hooks/useNetworkBack.ts';
import { openDocument } from '#core/native/documents.ts';
import { isCancelled } from '#core/native/share.ts';
import { warmPdfRenderer } from '#features/profile/images/pdfPage.adapter.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { type CvConfig, defaultCvConfig, SECTION_OPTIONS } from '../templates/cv.records.ts';
import { joined, startingCvConfig } from '../templates/cvTexts.records.ts';
import { type CvFields, maxCvTitle, type WorkerCvService } from './cvDocument.records.ts';
import { type CvPictures, drawCv, loadTemplates, type StudioProfile } from './cvDrawing.adapter.ts';
import { handOutCv } from './cvFile.adapter.ts';
import {
  createCvStudioController,
  type CvAction,
  type CvStudioController,
  type CvStudioSnapshot,
  unconfirmed,
} from './cvStudio.controller.ts';
import { type CvJob, reorderCvForJob, withNewestFirst } from './tailoring.records.ts';

export interface CvStudioRuntime extends CvPictures {
  service: WorkerCvService;
  profile: StudioProfile;
  /** For a version that puts first what this job asks for. The own profile opens without one. */
  job?: CvJob;
}

export type StudioTab = 'config' | 'preview' | 'versions';

const withoutPicture = {
  title: 'Una foto non si carica in questo momento. Continuare senza?',
  confirm: 'Continua senza foto',
};

/** The choices of a save whose outcome is unknown stand there until it is known. */
const configOf = (fields: CvFields | null, profile: StudioProfile): CvConfig =>
  fields
    ? {
        template: fields.template,
        sections: defaultCvConfig.sections.filter((key) => fields.included_sections.includes(key)),
        contact: fields.contact_options,
      }
    : startingCvConfig(profile);

export function useCvStudio(runtime: CvStudioRuntime) {
  const { accountId, service, profile, job } = runtime;
  // The key holds the account and the profile id, not the profile object, so edited content under
  // the same id leaves the key unchanged.
  const [snapshot, controller] = useController<CvStudioSnapshot, CvStudioController>(
    () =>
      createCvStudioController({
        ...{ accountId, workerId: profile.id, service },
        openUrl: (url, title, isCurrent) => openDocument(url, title, { isCurrent }),
      }),
    `${accountId} ${profile.id}`,
  );
  const [tab, setTab] = useState<StudioTab>('config');
  // Worked out once, on the first render: the title of an uncertain save if there is one,
  // otherwise the name and the job title cut to maxCvTitle. A later change of job does not
  // overwrite what was typed.
  const [typedTitle, setTitle] = useState(
    () =>
      controller.uncertainSave()?.title ??
      joined([`CV ${profile.full_name ?? ''}`, job?.title], ' — ').slice(0, maxCvTitle),
  );
  // Saving, sharing and the length check use the trimmed title, while the input gets the typed one
  // back, so a space can be entered between words.
  const title = typedTitle.trim();
  const [config, setConfig] = useState(() => configOf(controller.uncertainSave(), profile));
  const [running, setRunning] = useState<'save' | 'share' | null>(null);
  const [shareError, setShareError] = useState('');
  // The preview is drawn again for every new profile, so this one must keep its identity.
  const ordered = useMemo(() => withNewestFirst(profile), [profile]);
  // Depends on the identity of job as well: a new job object on each render would give a new
  // profile and draw the preview again.
  const tailored = useMemo(() => job && reorderCvForJob(ordered, job), [ordered, job]);
  const cvProfile = tailored?.profile ?? ordered;

  // Runs for each new controller. It reads the list and loads the templates and the PDF renderer
  // early, before the first drawing needs them.
  useEffect(() => {
    void controller.refresh();
    // Whoever draws asks again, and reports a failure.
    Promise.all([loadTemplates(), warmPdfRenderer()]).catch(() => {});
  }, [controller]);

  useNetworkBack(snapshot.isBehind || snapshot.uncertain, controller.refresh);

  // Sections without content in this profile do not count, even when the configuration has them
  // ticked.
  const available = SECTION_OPTIONS.filter((section) => section.isAvailable(cvProfile));
  const selected = available.filter(({ key }) => config.sections.includes(key));
  // The controller knows nothing of sharing, so running has to cover it.
  const busy = snapshot.busy || running !== null;
  // A repeated save sends the upload kept from the first attempt, so choices changed in the
  // meantime would not reach it.
  const configLocked = busy || snapshot.uncertain;

  /** Null when the person would rather wait for a picture that does not load now. */
  async function draw(): Promise<Blob | null> {
    // The callback may run while the file is being drawn, so the flag is read after drawCv has
    // finished. The file exists by then, and the person decides whether it is wanted.
    let isWhole = true;
    const file = await drawCv(runtime, cvProfile, config, () => {
      isWhole = false;
    });
    const isWanted = isWhole || (await confirm(withoutPicture));
    return isWanted ? file : null;
  }

  async function save(): Promise<void> {
    // Stores the sections as ticked, including those this profile has no content for at the
    // moment.
    const { template, sections: included_sections, contact: contact_options } = config;
    setShareError('');
    setRunning('save');
    // The controller decides whether to call this: repeating an uncertain save does not draw
    // again. Null reports that the person chose to wait for the picture.
    const isSaved = await controller.save(async () => {
      const file = await draw();
      if (!file) return null;
      return {
        file,
        fields: { title, template, included_sections, contact_options },
        handOut: (isLive) => handOutCv('view', file, title, isLive),
      };
    });
    setRunning(null);
    // A save that failed or was refused stays on the current tab, with its choices still in view.
    if (isSaved) setTab('versions');
  }

  async function share(): Promise<void> {
    setShareError('');
    controller.clearError();
    setRunning('share');
    try {
      const file = await draw();
      if (file) await handOutCv('share', file, title, controller.isCurrent);
    } catch (error) {
      // Closing the share sheet is a choice and not a failure, so it shows no error.
      if (!isCancelled(error)) setShareError('Condivisione non disponibile. Riprova.');
    }
    setRunning(null);
  }

  // Completeness is a share of the available sections: 3 chosen of 4 gives 75, and the minimum of
  // 1 below the line gives 0 instead of a division by zero. A controller error goes before a
  // sharing error, and the unconfirmed text appears when neither is set and nothing is running.
  return {
    ...{ tab, setTab, title: typedTitle, setTitle, config, setConfig, cvProfile },
    ...{ busy, configLocked, running, save, share },
    tailoring: tailored?.explanation,
    hasContent: selected.length > 0,
    // While another command is uncertain, a save would not be taken.
    maySave:
      selected.length > 0 &&
      title !== '' &&
      !isTooLong(title, maxCvTitle) &&
      (!snapshot.uncertain || controller.uncertainSave() !== null),
    mayPerform: controller.mayPerform,
    completeness: Math.round((100 * selected.length) / Math.max(1, available.length)),
    error: snapshot.error || shareError || (snapshot.uncertain && !busy ? unconfirmed : ''),
    /** The list may say what became of a command, or was not there. */
    mayRead: snapshot.isBehind || snapshot.uncertain,
    phase: snapshot.phase,
    versions: snapshot.items,
    // The sharing error lives outside the snapshot, so the controller cannot clear it.
    refresh() {
      setShareError('');
      void controller.refresh();
    },
    perform(action: CvAction, item: CvStudioSnapshot['items'][number]) {
      setShareError('');
      void controller.perform(action, item);
    },
  };
}
export type CvStudioModel = ReturnType<typeof useCvStudio>;
