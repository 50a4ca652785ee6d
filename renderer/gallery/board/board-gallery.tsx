import '../../ui/lists/lines.css';
import './board-gallery.css';
import { publishMessages } from '../../../shared/messages/publish/publish-messages.ts';
import { osStatuses } from '../../../shared/release/os-status.ts';
import { releaseMessages } from '../../messages/release/release-messages.ts';
import { nextStepOf } from '../../publishing/board/next-step/next-step-of.ts';
import { StepView } from '../../publishing/board/next-step/step-view.tsx';
import { boatStage } from '../../publishing/board/now/boat-stage.ts';
import { focusCardFor } from '../../publishing/board/now/cards/focus-card-for.ts';
import { FocusCard, FocusCardLoading } from '../../publishing/board/now/focus-card.tsx';
import { FocusRowItem } from '../../publishing/board/now/focus-row-item.tsx';
import { focusRows } from '../../publishing/board/now/focus-rows.ts';
import { StoreSteps } from '../../publishing/board/steps/store-steps.tsx';
import { OsTabs } from '../../publishing/board/systems/os-tabs.tsx';
import { stageText } from '../../release/app-store/stage-text.ts';
import { useT } from '../../ui/language/locale.ts';
import { factsOf, type Situation, situations } from './situations.ts';

const nothing = async () => undefined;
const acts = { run: nothing, isHeld: () => false };

/** The publish board in every state, each as wide as `width` says. */
export function BoardGallery({ width }: { width: number }) {
  return (
    <main className="board-gallery">
      {Object.entries(situations).map(([name, situation]) => (
        <figure key={name} style={{ width }}>
          <figcaption>{name}</figcaption>
          <Side situation={situation} />
        </figure>
      ))}
      <figure style={{ width }}>
        <FocusCardLoading boat={{ frames: 1 }} />
      </figure>
    </main>
  );
}

function Side({ situation }: { situation: Situation }) {
  const t = useT(publishMessages);
  const releaseText = useT(releaseMessages);
  const { board, extras, input } = factsOf(situation);
  const card = focusCardFor(input, t);
  const step = nextStepOf({ board, extras, status: input, gate: 'ok' }, t);
  const rows = focusRows(board, extras, input, t, (stage) => stageText(releaseText, stage));
  return (
    <>
      <OsTabs
        board={board}
        statuses={osStatuses(board, extras)}
        value={input.os}
        adding={false}
        onPick={nothing}
      />
      {card && <FocusCard now={card} boat={boatStage(input)} checking={false} {...acts} />}
      <ul className="focus-rows">
        {rows.map((row) => (
          <FocusRowItem key={row.key} row={row} open={row.key === 'store'} onToggle={nothing}>
            <div className="stack airy">
              {input.steps && <StoreSteps steps={input.steps} />}
              {!input.fixing && step !== 'androidBelow' && <StepView step={step} {...acts} />}
            </div>
          </FocusRowItem>
        ))}
      </ul>
    </>
  );
}
