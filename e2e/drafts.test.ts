import { expect, test } from './journey';
import { answer, button, shown } from './person';

test("Sofia publishes a venue's drafts from the scheduling home and Maya sees them open", async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const service = backend.serviceClient();
  await service.from('shifts').update({ status: 'Cancelled' }).eq('status', 'Open').throwOnError();
  await service.from('availability_blocks').delete().not('id', 'is', null).throwOnError();

  const page = await openAppAs('sofia@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /Scheduling/).click();
  await picture('scheduling-home');
  await button(page, /Unpublished by Venue/).click();
  await picture('drafts');
  await button(page, 'Publish all at CT / Whitcombe College Green').click();
  await expect(page.getByRole('alertdialog')).toContainText('Publish 2 unpublished shifts');
  await answer(page, 'Publish');
  await expect(shown(page, 'CT / Whitcombe College Green')).toBeHidden();

  const maya = await openBeside('maya@sentrova.test');
  await button(maya, /^Shifts/).click();
  await button(maya, /^Open Shifts/).click();
  await expect(shown(maya, 'Founders Day')).toBeVisible();
});
