/*
 * Changes Marco's role in a company while he is in the middle of something, and checks that his
 * work survives while the page adapts to what the new role may do. changeRole drives this:
 * Giulia's call changes the role on the backend, then comeBack makes Marco's page read its context
 * again. It returns once that answer has arrived, not once the page is redrawn, so the steps after
 * it rely on expectations that retry.
 */
import { feedPost, postText } from '../composer/steps.ts';
import {
  choose,
  shortVideo,
  stopFilming,
  waitForFootage,
  watchCameras,
  withCamera,
} from '../creator/captureSteps.ts';
import { stage } from '../creator/storySteps.ts';
import {
  expect,
  navigate,
  openPhoneShell,
  type Page,
  press,
  test,
  type World,
} from '../harness/index.ts';
import { openPaused, storyViewer } from '../ephemeral/steps.ts';
import { panel as musicPanel, settingsPath as musicSettings } from '../music/steps.ts';
import { comeBack } from './steps.ts';

const company = 'Ferrero Legno';
const refusal = (page: Page) => page.getByText('Creazione non disponibile per questo accesso.');

/** Giulia decides about Marco, whose page learns of it at his next look. */
async function changeRole(world: World, page: Page, role: string): Promise<void> {
  const { context_id: companyId } = world.companyOf(company);
  // A member is addressed by the account's id with member- in front, not by the bare id.
  const memberId = `member-${world.as('marco').accountId}`;
  const command = { action: 'update_role', companyId, memberId, role };
  // This has to be finished before comeBack, or the page could read the old role once more.
  await world.as('giulia').call('manage_company_members', command);
  await comeBack(page);
}

test('a Reel that was filmed outlives another role, also one that may not publish it', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company, path: '/CreaReel' });
  const film = page.getByRole('button', { name: 'Apri anteprima Flash Reel' });
  await choose(page, 'Galleria', shortVideo);
  await page.getByLabel('Titolo Reel').fill('Una madia in noce');
  // Seen enabled before the change, so that the same check after it shows that the film was kept.
  await expect(film).toBeEnabled();
  await changeRole(world, page, 'viewer');
  await expect(page.getByText('Il ruolo attuale non consente di pubblicare.')).toBeVisible();
  await expect(film).toBeEnabled();
  await expect(page.getByRole('button', { name: 'Pubblica' })).toBeDisabled();
  await changeRole(world, page, 'admin');
  await press(page, 'Pubblica');
  await expect(page.getByRole('dialog', { name: 'Operazione completata' })).toBeVisible();
  // The film is published by now, and the same loss of role brings up the refusal, where before it
  // only disabled the button.
  await changeRole(world, page, 'viewer');
  await expect(refusal(page)).toBeVisible();
});

/** Marco, who may not publish any more, keeps his film until he may again. */
async function findStoryAgain(world: World, page: Page): Promise<void> {
  await expect(refusal(page)).toBeVisible();
  await expect(page.getByText('La storia non è ancora salvata.')).toBeVisible();
  await changeRole(world, page, 'admin');
  await expect(stage(page).locator('video')).toBeVisible();
}

test('a story that is being filmed outlives a role that may not publish it, and no camera runs on', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company, path: null, device: withCamera });
  // The watch is set before the application is opened, so that it is in place when the first
  // camera starts.
  const runningTracks = await watchCameras(page);
  await page.goto('/CreaReel');
  // Without exact, the name would also match a longer one, such as Registra video.
  await page.getByRole('button', { name: 'Registra', exact: true }).click();
  // A running track has to be seen first; otherwise the 0 awaited below could come from a camera
  // that never started.
  await expect.poll(runningTracks).toBeGreaterThan(0);
  await changeRole(world, page, 'viewer');
  await expect(refusal(page)).toBeVisible();
  await expect.poll(runningTracks).toBe(0);
  await changeRole(world, page, 'admin');

  await page.goto('/CreaStory');
  await press(page, 'Video');
  await expect(page.locator('.ql-creator-shell .animate-spin')).toHaveCount(0);
  await press(page, 'Registra video');
  await waitForFootage(page);
  // The role goes while footage is already coming in and the film is stopped only afterwards, so
  // it is completed by somebody who may not publish it.
  await changeRole(world, page, 'viewer');
  await stopFilming(page, 'Stop');
  await findStoryAgain(world, page);
});

test('a story from the phone’s camera outlives another role, too', async ({ world }) => {
  const shell = openPhoneShell('android', {
    Camera: {
      // Runs when the page asks for a recording. It may use page, which is declared further down,
      // because the visit has returned by then. The role is lost before the clip is handed over,
      // so the page receives a film it may not publish.
      async recordVideo() {
        await changeRole(world, page, 'viewer');
        return { type: 1, uri: 'file:///camera/clip' };
      },
    },
  });
  shell.files.set('/camera/clip', shortVideo.buffer);
  const page = await world.visit({ as: 'marco', company, path: '/CreaStory', shell });
  await press(page, 'Video');
  await findStoryAgain(world, page);
});

test('what is being written stays through another role, and is sent with the new one', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company, path: '/Home' });
  await postText(page).fill('Porte aperte sabato');
  // Marks the element itself. If the field were built anew during the change, its text might be
  // restored, but the mark would be missing.
  await postText(page).evaluate((field) => field.toggleAttribute('data-before'));
  await changeRole(world, page, 'admin');
  await expect(postText(page)).toHaveAttribute('data-before');
  await press(page, 'Pubblica');
  await expect(feedPost(page, 'Porte aperte sabato')).toBeVisible();

  await page.goto('/CompanyRadar');
  await press(page, 'Salva i filtri correnti');
  const name = page.getByLabel('Nome ricerca');
  await name.fill('Restauratori');
  // The name is typed under one role and not saved yet; the save below is made as a recruiter.
  await changeRole(world, page, 'recruiter');
  await expect(name).toHaveValue('Restauratori');
  await press(page, 'Salva ricerca');
  await expect(page.getByRole('button', { name: 'Applica ricerca Restauratori' })).toBeVisible();
});

test('what is being read stays through another role', async ({ world }) => {
  const page = await world.visit({ as: 'marco', company, path: '/Home' });
  const tab = page.getByRole('tab', { name: 'Collegati' });
  // This choice has to survive both the change of role and the time spent on another page.
  await tab.click();
  await navigate(page, '/Messaggi');
  const conversation = page.getByRole('button', { name: /Luca Gattuso/ });
  await expect(conversation.first()).toBeVisible();
  await changeRole(world, page, 'admin');
  // The list is checked again after things have settled, since one that vanishes late would pass
  // an immediate check.
  await world.settle();
  await expect(conversation.first()).toBeVisible();
  await navigate(page, '/Home');
  await expect(tab).toHaveAttribute('aria-selected', 'true');
});

test('what is open allows what the new role may do, and nothing that was typed goes', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', company, path: '/Annunci' });
  const named = (name: string) => page.getByRole('button', { name, exact: true });
  await page.getByRole('button', { name: 'Gestisci annuncio' }).first().click();
  // Seen while it is still allowed, so that its absence below is due to the role.
  await expect(named('Modifica')).toBeVisible();
  await changeRole(world, page, 'viewer');
  await expect(named('Modifica')).toBeHidden();
  await press(page, 'Chiudi');
  await expect(named('Nuovo')).toBeHidden();
  await changeRole(world, page, 'recruiter');
  await press(page, 'Nuovo');
  await page.getByLabel('Titolo').fill('Falegname per la vetrina');
  // The open form stays through a role that may not publish: the viewer is told why, and the admin
  // finds the title as it was typed.
  await changeRole(world, page, 'viewer');
  await expect(page.getByText('non ha il permesso di pubblicare')).toBeVisible();
  await changeRole(world, page, 'admin');
  await expect(page.getByLabel('Titolo')).toHaveValue('Falegname per la vetrina');

  await page.goto('/Accordi');
  const create = page.getByText('Crea da candidatura accettata');
  await expect(create).toBeVisible();
  await changeRole(world, page, 'viewer');
  await expect(create).toBeHidden();
  await changeRole(world, page, 'admin');
  await expect(create).toBeVisible();

  await page.goto('/Home');
  await openPaused(page, 'La tua');
  await press(page, 'Apri dettagli story');
  const views = page.getByRole('region', { name: 'Visualizzazioni' });
  // Sara has to be listed first; a hidden region would prove nothing if it had never been filled.
  await expect(views).toContainText('Sara');
  await changeRole(world, page, 'viewer');
  await expect(views).toBeHidden();
  // Only the views and the button for them go; the story itself stays open.
  await expect(storyViewer(page)).toBeVisible();
  await expect(named('Apri dettagli story')).toBeHidden();
  await changeRole(world, page, 'recruiter');
  await expect(named('Apri dettagli story')).toBeVisible();

  // Marco is still a recruiter from the step above, which is why the box is disabled at first.
  await page.goto(musicSettings);
  const consent = musicPanel(page).getByRole('checkbox');
  await expect(consent).toBeDisabled();
  await changeRole(world, page, 'admin');
  await expect(consent).toBeEnabled();
});
