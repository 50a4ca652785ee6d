import './listing.css';
import { useEffect } from 'react';
import { releaseMessages } from '../../../messages/release/release-messages.ts';
import { LinkButton } from '../../../ui/controls/button.tsx';
import { classes } from '../../../ui/controls/classes.ts';
import { useT } from '../../../ui/language/locale.ts';
import { Sign } from '../../../ui/signs/sign.tsx';
import { patch, useStore } from '../../../ui/store.ts';
import { useWizard } from '../wizard-context.ts';
import { AutoFillEntry } from './autofill/auto-fill-entry.tsx';
import { DeclarationsFold } from './declarations-fold.tsx';
import { ListingFoot } from './listing-foot.tsx';
import { type ListingSection, listingStanding } from './listing-sections.ts';
import { listingViewOf, sectionId } from './listing-view.ts';
import { ContactSection } from './sections/contact-section.tsx';
import { ContentSection } from './sections/content-section.tsx';
import { ImagesSection } from './sections/images-section.tsx';
import { TextSection } from './sections/text-section.tsx';

const bodies = { text: TextSection, images: ImagesSection, contact: ContactSection, content: ContentSection };

export function ListingStep() {
  const t = useT(releaseMessages);
  const { project, draft, workflow, dirty, setupDone, setupInFlight, readOnly } = useWizard();
  const view = listingViewOf(project.id);
  const unfolded = useStore(view, (now) => now.unfolded);
  const standing = listingStanding(draft, workflow.blockers, dirty);
  const handedIn = !dirty && (setupInFlight || setupDone);
  const folds = handedIn || (standing.listingComplete && !dirty);

  // A form that is worked on stays open, or each save would fold it under the person's hands. Handing in folds it.
  useEffect(() => {
    if (dirty) patch(view, { unfolded: true });
  }, [dirty, view]);
  const taskId = workflow.setup?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each handing in makes a new task
  useEffect(() => () => patch(view, { unfolded: false }), [taskId, view]);

  const part = (section: ListingSection) => {
    const Body = bodies[section];
    const done = standing.done[section];
    return (
      <fieldset
        className="part"
        id={sectionId(section)}
        aria-label={t(`release.sec.${section}`)}
        disabled={readOnly}
      >
        <h3 className={classes('release-sec-head', done && 'done')}>
          <Sign is={done ? 'passed' : 'empty'} />
          {t(`release.sec.${section}`)}
        </h3>
        <Body />
      </fieldset>
    );
  };

  return (
    <>
      {folds && (
        <p className="acts release-listing-fold" role="status">
          <span className="muted">
            {t(`release.listingFold.${setupDone ? 'done' : handedIn ? 'submitted' : 'ready'}`)}
          </span>
          <LinkButton aria-expanded={unfolded} onClick={() => patch(view, { unfolded: !unfolded })}>
            {t(unfolded ? 'release.listingFold.hide' : 'release.listingFold.show')}
          </LinkButton>
        </p>
      )}
      {(!folds || unfolded) && (
        <>
          {!readOnly && <AutoFillEntry listingComplete={standing.listingComplete} />}
          <div className="pair release-listing">
            {part('text')}
            {part('images')}
          </div>
          <div className="pair release-listing">
            {part('contact')}
            {part('content')}
          </div>
        </>
      )}
      <DeclarationsFold />
      <ListingFoot {...standing} />
    </>
  );
}
