import {
  dropCall,
  expect,
  loseReply,
  navigate,
  type Page,
  setOffline,
  test,
  waitForApplication,
  type World,
} from '../harness/index.ts';
import { type Command, commands } from './commands.ts';

const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

const complaints = (page: Page) =>
  page.locator('[role=alert], [data-sonner-toast][data-type=error]').filter({ visible: true });

/** Comes to the command, in a tab of its own. */
async function open(world: World, { as, company, path, prepare }: Command): Promise<Page> {
  const page = await world.visit({ as, path, ...(company && { company }) });
  await prepare(page);
  return page;
}

async function leaveAndReturn(page: Page, path: string): Promise<void> {
  await navigate(page, '/Annunci');
  await expect(page.getByRole('heading', { name: 'I tuoi annunci' })).toBeVisible();
  await navigate(page, path);
}

const trouble = ({ only }: Command) => ({ times: 1, ...(only && { only }) });

for (const [name, command] of Object.entries(commands)) {
  const { send, again = send, procedure, path, made, verify, madeByTwoTabs = 1 } = command;
  const count = (world: World) => world.backend.db.all(made).length;

  test(`${name} is made once by two quick taps whose reply is lost, and is not in doubt on return`, async ({
    world,
  }) => {
    const page = await open(world, command);
    const second = await page.context().newPage();
    await second.goto(path);
    await waitForApplication(second);
    await command.prepare(second);

    await page.bringToFront();
    await loseReply(page, procedure, trouble(command));
    await button(page, send).dblclick();
    await expect.poll(() => count(world)).toBe(1);
    await leaveAndReturn(page, path);
    await command.find?.(page);
    if (command.hasId) await button(page, verify).click();
    const doubt = button(page, verify).and(page.locator('[role=alert] *, [role=status] *'));
    await expect(async () => {
      if (command.mayAsk && (await doubt.isVisible())) await doubt.click({ timeout: 5000 });
      await expect(doubt).toHaveCount(0, { timeout: 1000 });
    }).toPass({ timeout: 60_000 });
    expect(count(world)).toBe(1);

    // The second tab still holds the same. It does it once more, or says why not.
    await second.bringToFront();
    if (madeByTwoTabs > 1 || (await button(second, send).isEnabled()))
      await button(second, send).click();
    await expect.poll(() => count(world)).toBe(madeByTwoTabs);
    if (madeByTwoTabs === 1) return;

    // Where there can be more of it, nothing is left of the first that would hold up the next.
    await page.bringToFront();
    await leaveAndReturn(page, path);
    await command.prepare(page);
    await button(page, send).click();
    await expect.poll(() => count(world)).toBe(3);
  });

  test(`${name} stays as it was when pressed offline; lost on its way it is in doubt until somebody looks, and then made once`, async ({
    world,
  }) => {
    const page = await open(world, command);
    if (!command.mayWait) {
      await world.settle();
      await setOffline(page);
      await button(page, send).click();
      await expect(page.getByText(/^Sei offline\b/).first()).toBeVisible();
      await setOffline(page, false);
    }
    await dropCall(page, procedure, trouble(command));
    await button(page, send).click();
    await expect(button(page, verify).first()).toBeVisible();
    expect(count(world)).toBe(0);
    await button(page, verify).first().click();
    // Known by its id, it was sent again. Else the person does that, with all that was typed.
    await expect(async () => {
      // On a busy machine the look may have failed too: then it is still to be had.
      const mayGive = (await button(page, again).and(page.locator(':enabled')).count()) > 0;
      const next = button(page, mayGive ? again : verify).first();
      if (count(world) === 0) await next.click({ timeout: 5000 });
      expect(count(world)).toBe(1);
    }).toPass();
    // Nobody complains any longer of what is done by now.
    await expect(complaints(page)).toHaveText([]);
  });
}
