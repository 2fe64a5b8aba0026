/*
 * Checks how the tabs of one browser share a sign-in while each goes on with its own choice of
 * whom to act for. openTab opens a further tab in the same browser context, and shown checks whom
 * a tab acts for. comeBack makes a tab read its rights again after another tab or the backend has
 * changed something.
 */
import { feedPost, addPhotos, photo, postText } from '../composer/steps.ts';
import {
  actAs,
  expect,
  holdCall,
  type Page,
  press,
  signIn,
  signOut,
  test,
  waitForApplication,
} from '../harness/index.ts';
import { comeBack } from './steps.ts';

const company = 'Ferrero Legno';
/**
 * Both conditions have to hold for the same element, so a name that stands elsewhere on the page
 * does not count.
 */
const shown = (page: Page, name: string) =>
  expect(page.getByLabel('Profilo attivo').and(page.getByTitle(name))).toHaveCount(1);

async function openTab(page: Page, path = '/Home'): Promise<Page> {
  // A page of the same context shares cookies and local storage with the first one, but has a
  // session storage of its own.
  const tab = await page.context().newPage();
  await tab.goto(path);
  await waitForApplication(tab);
  return tab;
}

test('a post on its way is published by whom its tab shows, whatever another tab has chosen', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  const other = await openTab(page);
  await postText(page).fill('La foto del banco nuovo');
  await addPhotos(page, [await photo(page, 30)]);
  // Held before the press, so that the post is still on its way while the other tab switches and
  // this one reads its context again.
  const release = await holdCall(page, 'post-media');
  await press(page, 'Pubblica');
  await actAs(other, company);
  await comeBack(page);
  release();
  await expect(feedPost(page, 'La foto del banco nuovo')).toContainText('Giulia Ferrero');

  await postText(page).fill('Scritto a metà');
  await comeBack(page);
  await expect(postText(page)).toHaveValue('Scritto a metà');
  // This tab stays with Giulia through a reload, although the other one has chosen the company
  // since.
  await page.reload();
  await waitForApplication(page);
  await shown(page, 'Giulia Ferrero');
  // A new one begins as the account was seen last, and so does a sign-in.
  await shown(await openTab(page), company);
});

test('who may no longer act for a company goes on as themselves, and reads so', async ({
  world,
}) => {
  const { accountId: userId } = world.as('marco');
  const change = (owner: string, name: string, command: object) =>
    world.as(owner).call('manage_company_members', {
      companyId: world.companyOf(name).context_id,
      ...command,
    });
  await change('davide', 'Forno Vesuvio', { action: 'add', userId, role: 'recruiter' });
  const page = await world.visit({ as: 'marco', company, path: '/Azienda' });
  const other = await openTab(page);
  await actAs(other, 'Forno Vesuvio');
  await change('giulia', company, { action: 'remove', memberId: `member-${userId}` });
  await comeBack(page);
  await expect(page.getByText(`Non puoi più agire per ${company}`)).toContainText(
    'Continui come Marco Bellandi.',
  );
  await shown(page, 'Marco Bellandi');
  // The loss of one company must not disturb a tab that acts for another.
  await comeBack(other);
  await shown(other, 'Forno Vesuvio');
});

test('a tab begins anew with each sign-in, also one that was made in another', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/Home' });
  await actAs(page, company);
  const other = await openTab(page, '/Aiuto');
  await signOut(other);
  // Nothing was done in the first tab: the sign-out in the other one has to reach it.
  await page.getByRole('heading', { name: /comincia dalle persone/ }).waitFor();
  await other.goto('/dev-access');
  await signIn(other, 'giulia');
  await shown(other, 'Giulia Ferrero');
  await page.bringToFront();
  await waitForApplication(page);
  await shown(page, 'Giulia Ferrero');
});

test('a question goes with whoever it was asked', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Network' });
  const other = await openTab(page, '/Aiuto');
  await page.getByLabel('Rimuovi collegamento').first().click();
  const question = page.getByText('Rimuovere questo collegamento?');
  await expect(question).toBeVisible();
  await signOut(other);
  await expect(question).toBeHidden();
  await other.goto('/dev-access');
  await signIn(other, 'sara');
  // Another account has signed in by now, and Giulia's question must not come up again for it.
  await page.bringToFront();
  await waitForApplication(page);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});
