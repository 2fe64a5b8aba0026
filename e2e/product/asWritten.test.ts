/*
 * What people type has to keep its meaning on the way to those who read it. Each test enters
 * values in an editing form, among them some that must be refused with an explanation at the
 * field, and then looks at the result: a visitor's page for pay and links, the stored row for
 * benefits. The last test also stores links directly, without the form, to see that the profile
 * page completes them when showing them.
 */
import { expect, navigate, press, recordCalls, test } from '../harness/index.ts';
import { manage, openSection } from '../company-management/sectionsSteps.ts';
import { chooseSection, openTool, ownProfile, sheetButton } from '../worker-editor/ownProfile.ts';
import { profileOf } from '../worker-profile/visit.ts';

test('a pay is published as it was written, and what is no amount is refused at its field', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path: ownProfile });
  await openTool(page, 'Modifica');
  await chooseSection(page, 'Contratti e collaborazioni');
  const pay = page.getByLabel('Retribuzione desiderata');
  // In place before the first press, so that an empty list proves that the refused value was never
  // sent.
  const sent = recordCalls(page, 'update_worker_profile_core');
  await pay.fill('€ 30k');
  await sheetButton(page, 'Salva').click();
  await expect(pay).toBeFocused();
  await expect(pay).toHaveAccessibleDescription(/Scrivi un numero/);
  // The text stays as typed, so that it can be corrected.
  await expect(pay).toHaveValue('€ 30k');
  expect(sent).toHaveLength(0);

  // The comma marks decimals and the dot thousands: '1500,50' is one thousand five hundred and a
  // half, shown without the last zero, and '28.000,00' is twenty-eight thousand, not 28.
  for (const [written, shown] of [
    ['1500,50', '1.500,5 €'],
    ['28.000,00', '28.000 €'],
  ] as const) {
    await pay.fill(written);
    await sheetButton(page, 'Salva').click();
    // It is enough for the text to be in the document, visible or not.
    await expect(page.getByText(`${shown} RAL`).first()).toBeAttached();
  }
  await sheetButton(page, 'Chiudi').click();
  const visitor = await world.visit({ as: 'marco', path: profileOf(world, 'sara') });
  await expect(visitor.getByText('28.000 € RAL').first()).toBeAttached();
});

test('a benefit with a comma stays one, and more than twenty are refused', async ({ world }) => {
  const page = await manage(world, 'giulia');
  const { sheet, button } = await openSection(page, 'Ririzud Izad', 'Condizioni e impegni');
  const benefits = sheet.getByRole('textbox', { name: 'Benefici offerti' });
  const stages = sheet.getByRole('textbox', { name: 'Fasi della selezione' });
  const companyId = world.companyOf('Ferrero Legno').context_id;
  // Reads the stored JSON from the database anew on each call, so it can be polled until the save
  // has arrived.
  const saved = () => {
    const sql = 'SELECT statement FROM company_reality WHERE company_id = ?';
    const [row] = world.backend.db.all<{ statement: string }>(sql, companyId);
    return JSON.parse(row!.statement) as object;
  };
  // As it comes from a document.
  await benefits.fill('•\tBuoni pasto da 8,50 euro\n- Mensa');
  // Gives 21 lines, one above the limit. The line break at the end adds no entry, and equal lines
  // are counted one by one.
  await stages.fill('Colloquio, anche online\n'.repeat(21));
  await expect(stages).toHaveAccessibleDescription('Sono 21 voci: tienine al massimo 20.');
  await expect(button('Salva bozza')).toBeDisabled();
  await stages.fill('Colloquio, anche online');
  await button('Salva bozza').click();
  await page.getByRole('alertdialog').getByRole('button').last().click();
  await expect(page.getByText('Bozza salvata.')).toBeVisible();
  // This second save changes just the closing note, so the check below also shows that the lists
  // survive being saved again.
  await sheet.getByRole('textbox', { name: 'Informazioni finali' }).fill('Chiusi ad agosto.');
  await button('Salva bozza').click();
  // Bullet, tab and dash are gone, and lines separate the entries while commas do not: '8,50' and
  // 'Colloquio, anche online' stay whole.
  await expect.poll(saved).toMatchObject({
    reality_note: 'Chiusi ad agosto.',
    benefits: ['Buoni pasto da 8,50 euro', 'Mensa'],
    hiring_stages: ['Colloquio, anche online'],
  });
});

test('a name in a network and a site without its scheme open for visitors', async ({ world }) => {
  const page = await manage(world, 'giulia');
  await press(page, 'Modifica link e social');
  // It looks like a web address, but in this field it is the name of an account.
  await page.getByLabel('Instagram').fill('ferrero.it');
  await expect(page.getByText('Porta a instagram.com/ferrero.it')).toBeVisible();
  const site = page.getByLabel('Sito web');
  // A single word without a dot is no address, so saving is refused and the focus goes to the
  // field.
  await site.fill('ferrerolegno');
  await press(page, 'Salva');
  await expect(site).toBeFocused();
  await expect(site).toHaveAccessibleDescription(/indirizzo completo/);
  await site.fill('www.ferrerò.example');
  await site.blur();
  // Leaving the field is what completes the address, before anything is saved.
  await expect(site).toHaveValue('https://www.ferrerò.example/');
  await press(page, 'Salva');
  await expect(page.getByRole('button', { name: 'Modifica link e social' })).toBeVisible();

  const visitor = await world.visit({ as: 'marco', path: '/@ferrerolegno' });
  // Looked up anew on each use, so it also serves for the second profile that this page goes to.
  const link = (name: RegExp) => visitor.getByRole('link', { name });
  await expect(link(/^Instagram/)).toHaveAttribute('href', 'https://www.instagram.com/ferrero.it');
  await expect(link(/^Sito web ferrerò\.example/)).toHaveAttribute('href', /\/\/www\.xn--/);

  // Saved before anybody completed such links.
  const giulia = world.as('giulia');
  // Sent past the form, so the scheme is still missing and the '@' still there. Both must be
  // settled when the profile is shown.
  const social_links = { website: 'www.giulia.example', instagram: '@giulia.ferrero' };
  const phone = '011 000142 / 347 0001420';
  await giulia.call('update_worker_profile_core', {
    ...giulia.acting,
    patch: { social_links, phone },
  });
  await navigate(visitor, profileOf(world, 'giulia'));
  await expect(link(/^Instagram/)).toHaveAttribute(
    'href',
    'https://www.instagram.com/giulia.ferrero',
  );
  await expect(link(/^Sito web ./)).toHaveAttribute('href', 'https://www.giulia.example/');
  // Of two numbers separated by a slash the first is dialled, without its space: '011 000142'
  // becomes 'tel:011000142'.
  await expect(link(/^Cell\./)).toHaveAttribute('href', 'tel:011000142');
});
