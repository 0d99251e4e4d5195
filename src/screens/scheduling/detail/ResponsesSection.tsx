import type { AdminShiftResponse } from '@/api/scheduling/requests/pools';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { FailedPart } from '@/components/states/FailedPart';
import type { Loaded } from '@/contexts/data/useLoaded';

import { badgeFor, inOrder } from './responses';

/** All providers' responses to the shift. */
export function ResponsesSection({ data: responses, failed, ...reading }: Loaded<AdminShiftResponse[]>) {
  if (failed) return <FailedPart message="The responses didn't load." {...reading} />;
  if (!responses) return null;
  return (
    <Card>
      <SectionTitle title={`Responses (${responses.length})`} />
      {responses.length === 0 && <Text color="textQuiet">No responses yet.</Text>}
      {inOrder(responses).map((response) => (
        <Response key={response.interestId} response={response} />
      ))}
    </Card>
  );
}

function Response({ response }: { response: AdminShiftResponse }) {
  const { userName, primaryRole } = response;
  const { label, color } = badgeFor(response);
  return (
    <Row accessible wrap justify="between" style={{ columnGap: 12, paddingVertical: 6 }}>
      <Text style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
        {[userName, primaryRole].filter(Boolean).join(' · ')}
      </Text>
      <Text capitals size="caption" weight="bold" color={color}>
        {label}
      </Text>
    </Row>
  );
}
