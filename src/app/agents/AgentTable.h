#pragma once

#include "Control.h"
#include "engine/ui/Template.h"

namespace Kinetra {

// Creates agents. An agent is a screen, panel or dialog, made of a view and a control (see README.md). The table has
// one row for each type of agent, with the template of its view, and a function that creates its control with the
// services that the control needs. Whoever adds an agent to the app also adds its row:
//
//     agents.Add<BlockHelpControl>(BlockHelpTemplate, [&] { return BlockHelpControl(texts); });
//     agents.Add<NamingControl>([](const NamingOptions& options) { return options.isHalf ? Card : Page; },
//                               [&](NamingOptions& options) { return NamingControl(options, store); });
//
// Adding an agent again replaces its row.
class AgentTable {
public:
    template <class TControl, class View, class Make>
    void Add(View view, Make make) {
        using Options = typename TControl::Options;
        auto choose = [view](const Options& options) -> Engine::Template<typename TControl::PresentationType> {
            if constexpr (std::invocable<View, const Options&>)
                return view(options);
            else
                return view;
        };
        rows.insert_or_assign(typeid(TControl),
                              Row{[choose, make](CreateControlEventArgs& request, Engine::Object& place) {
                                      auto& options = *std::static_pointer_cast<Options>(request.Options);
                                      auto built = Engine::Build(choose(options));
                                      // Passes the result of `make` directly to `new`, because some controls can't be
                                      // moved.
                                      std::unique_ptr<TControl> control;
                                      if constexpr (std::invocable<Make, Options&>)
                                          control.reset(new TControl(make(options)));
                                      else
                                          control.reset(new TControl(make()));
                                      AnyControl& made = built.Get().Add(std::move(control));
                                      Begin(request, made, built.view, TControl::BeginsHidden, built.Take(), place);
                                  },
                                  [choose](Engine::Object& place) {
                                      if constexpr (std::default_initializable<Options>)
                                          Engine::Instantiate(choose(Options{}), place);
                                  }});
    }

    void Create(CreateControlEventArgs& request, Engine::Object& defaultPlace) const;
    // For tests: builds the view of each agent whose options have default values.
    void BuildViews(Engine::Object& place) const;

private:
    struct Row {
        std::function<void(CreateControlEventArgs& request, Engine::Object& place)> create;
        std::function<void(Engine::Object& place)> buildView;
    };

    static void Begin(CreateControlEventArgs& request, AnyControl& control, Presentation& view, bool hidden,
                      std::unique_ptr<Engine::Object> object, Engine::Object& place);

    std::map<std::type_index, Row> rows;
};

} // namespace Kinetra
